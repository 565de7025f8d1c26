import type { Handlers } from '../src/common/api/routes.ts'
import type { UploadType } from '../src/common/api/records/user.ts'
import { uploadsLeft } from './files.ts'
import type { Person, World } from './world.ts'

export const uploadApi = (world: World): Handlers<Person> => ({
  GetMyUploadCounts({ data: { uploadType, fingerId }, user }) {
    world.phones.set(user.id, fingerId)
    return uploadsLeft(world, fingerId, Number(uploadType) as UploadType)
  },
})
