import { answers } from './answers.ts'

export const suggestApi = () => answers({})
