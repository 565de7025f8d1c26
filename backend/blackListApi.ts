import { answers } from './answers.ts'

/** The people whom the user has blocked. */
export const blackListApi = () => answers({})
