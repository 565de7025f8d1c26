import { answers } from './answers.ts'

/** Search among conversations and messages. */
export const chatSearchApi = () => answers({})
