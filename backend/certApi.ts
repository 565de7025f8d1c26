import { randomUUID } from 'node:crypto'
import type { CertificateInfo } from '../src/common/api/records/team.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { perWorld } from './perWorld.ts'
import { companies } from './sample/companies.ts'
import { drawLetter } from './sample/letter.ts'
import type { World } from './world.ts'

/** What people have typed so far, and what waits for the platform, by person. */
export const drafts = perWorld(() => new Map<string, CertificateInfo>())
export const applications = perWorld(() => new Map<string, CertificateInfo>())

/** A company shows that it is one; then it has a team. */
export const certApi = (world: World) =>
  answers({
    ExistsCert: ({ user }) => applications(world).has(user.id),
    GetCertCache: ({ user }) => drafts(world).get(user.id) ?? null,
    SetCertCache: ({ data, user }) => void drafts(world).set(user.id, data),
    RemoveCertCache: ({ user }) => void drafts(world).delete(user.id),
    GetCompanyInfo: ({ data: { keyword } }) =>
      companies.filter(({ companyName, regNo }) => !!keyword && (companyName.includes(keyword) || regNo === keyword)),
    CreateLetterOfAuth({ data }) {
      const path = `uploads/${randomUUID()}.svg`
      world.files.set(path, { type: 'image/svg+xml', content: Buffer.from(drawLetter(data)) })
      return path
    },
    AddCertData({ data, user }) {
      if (user.teamId) refuse(400, '您当前已是团队用户')
      if (applications(world).has(user.id)) refuse(400, '您已经提交过了')
      applications(world).set(user.id, data)
      drafts(world).delete(user.id)
    },
  })
