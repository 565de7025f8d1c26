import { answers } from './answers.ts'

export const autoContactApi = () => answers({})
