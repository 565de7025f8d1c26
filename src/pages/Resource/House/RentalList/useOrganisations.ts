import { onMounted } from 'vue'
import { catchMixin } from '@/common/utils/catchMixin'
import { useKeyword } from '@/components/keyword-search/useKeyword'
import { usePagedList } from '@/components/velto-paged-list/usePagedList'
import { useApp } from '@/useApp'

const PAGE_SIZE = 15

/** The organisations of a kind: the common ones, or those that fit what is typed. */
export function useOrganisations(type: number) {
  const { api } = useApp()
  const { openError } = catchMixin()
  let asked = 0
  let total = 0

  const organisations = usePagedList(async (cursor) => {
    const mine = ++asked
    if (keyword.value) await typed()
    if (mine !== asked) throw new Error('Overtaken')
    const pageIndex = Number(cursor ?? 1)
    const pager = { pageSize: PAGE_SIZE, total: cursor ? total : 0, pageIndex }
    try {
      const answer = await api.SearchLandlordIdentityOptions({ pager, keyword: keyword.value, type })
      if (mine === asked) total = answer.total
      return {
        items: answer.result.map((one) => ({ ...one, id: one.name })),
        next: pageIndex * PAGE_SIZE < answer.total ? pageIndex + 1 : undefined,
      }
    } catch (error) {
      if (mine === asked) openError(error)
      throw error
    }
  })
  const {
    keyword,
    type: search,
    typed,
  } = useKeyword(() => {
    organisations.clear()
    void organisations.reload()
  })
  onMounted(organisations.reload)
  return { organisations, keyword, search }
}
