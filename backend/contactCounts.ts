import type { ContactCountRecord } from '../src/common/api/records/coin.ts'
import { perWorld } from './perWorld.ts'

/** What was earned and spent before there were coins, the newest first. An owner is a person or a team. */
export const contactCounts = perWorld((): { ownerId: string; record: ContactCountRecord }[] => [])
