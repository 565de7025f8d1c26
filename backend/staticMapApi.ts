import { answers } from './answers.ts'

export const staticMapApi = () => answers({ GetTenxunStaticMapPrefix: () => '/ws/staticmap/v2?markers=' })
