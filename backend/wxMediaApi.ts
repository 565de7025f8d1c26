import { answers } from './answers.ts'

export const wxMediaApi = () => answers({})
