import { computed, ref, shallowReactive } from 'vue'
import type { MissionTask } from '@/common/api/records/coin'
import { catchMixin } from '@/common/utils/catchMixin'
import { useHubCalls } from '@/common/utils/hub/useHubCalls'
import { useApp } from '@/useApp'

const ALL = '全部'

/** The tasks and the coins that they have brought, kept up to date while the page is open. */
export function useMissions() {
  const { api, storage } = useApp()
  const { openError } = catchMixin()
  const coins = shallowReactive({ balance: -1, gainVB: 0 })
  const groups = shallowReactive({ list: [] as { key: string; value: MissionTask[] }[], isLoaded: false })
  const hasFailed = ref(false)
  let asked = 0

  async function getBablance() {
    const mine = ++asked
    const take = <Answer>(answer: Promise<Answer>, use: (data: Answer) => void) =>
      answer.then(
        (data) => mine === asked && use(data),
        (error) => {
          if (mine !== asked) return
          hasFailed.value = true
          openError(error)
        },
      )
    hasFailed.value = false
    await Promise.all([
      take(api.GetBalances(), (balance) => (coins.balance = balance)),
      take(api.GetAllMission(), ({ reward, data }) => {
        storage.remove('getCodeCachePage')
        coins.gainVB = reward
        Object.assign(groups, { list: data, isLoaded: true })
      }),
    ])
  }
  useHubCalls({ RefreshConfig: () => void getBablance() })

  return {
    ...{ coins, hasFailed, getBablance },
    /** Those of the server, behind the one that has them all. */
    tasks: computed(() =>
      groups.isLoaded ? [{ key: ALL, value: groups.list.flatMap(({ value }) => value) }, ...groups.list] : [],
    ),
  }
}
