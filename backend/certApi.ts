import { answers } from './answers.ts'

export const certApi = () => answers({})
