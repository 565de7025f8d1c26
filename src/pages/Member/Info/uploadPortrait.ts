import type { ResponseEnvelope } from '@/common/api/endpoint'
import type { FilePath } from '@/common/api/records/common'
import type { AppContext } from '@/context'

/** Makes a picture of this phone the user's portrait, and answers where the server has put it. Rejects when it has not. */
export async function uploadPortrait({ http, phone, $store, $url }: AppContext, path: string): Promise<FilePath> {
  const file = await phone.files.read(path)
  if (!file) throw new Error(`There is no file ${path}`)
  const { status, body } = await http.upload({
    url: `${$url}/member/user/uploadavatar`,
    headers: { Authorization: `Bearer ${$store.state.token}` },
    file,
    path,
    name: path.slice(path.lastIndexOf('/') + 1).replace('.jpg', ''),
  })
  const { state, data } = JSON.parse(body as string) as ResponseEnvelope<FilePath | null>
  if (status !== 200 || state !== 200 || !data) throw new Error('The server has not stored the portrait')
  return data
}
