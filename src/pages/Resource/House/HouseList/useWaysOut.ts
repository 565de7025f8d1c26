import { sides } from '@/common/api/records/common'
import { useApp } from '@/useApp'
import { types_mu } from '@/store'

/** Pages that the user came from, and wants to go back to. */
const openers = ['Index', '/Chatroom/Chat', '/Member/CertApply']

/** Where the arrow and the round button of the house list lead. */
export function useWaysOut() {
  const { events, $router, $store } = useApp()
  return {
    backpage() {
      const opener = $router.stack.at(-2)?.path
      if (opener && openers.some((path) => opener.includes(path))) return void $router.back()
      void $router.replaceAll('Index')
    },
    goMatch() {
      $store.commit(types_mu.UPDATEUSERROLE, sides.letting.role) // a renter may let a house, too
      events.emit('refreshMatch')
      void $router.replace('Index', { tabIndex: 'Match', forceUpdateMatcheList: 1 })
    },
    openRecords: () => void $router.push('HouseRemoveList'),
  }
}
