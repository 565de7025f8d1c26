import type { UploadType } from '../src/common/api/records/user.ts'
import { answers } from './answers.ts'
import { phones, uploadsLeft } from './files.ts'
import type { World } from './world.ts'

export const uploadApi = (world: World) =>
  answers({
    GetMyUploadCounts({ data: { uploadType, fingerId }, user }) {
      phones(world).set(user.id, fingerId)
      return uploadsLeft(world, fingerId, Number(uploadType) as UploadType)
    },
  })
