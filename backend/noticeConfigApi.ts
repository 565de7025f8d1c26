import { answers } from './answers.ts'

export const noticeConfigApi = () => answers({})
