import { answers } from './answers.ts'

export const radarApi = () => answers({})
