import { catchMixin } from '@/common/utils/catchMixin'
import { types_ac } from '@/store'
import { useApp } from '@/useApp'

/** Asks for the user's record. Its task answers nothing while there is none, and the user hears why. */
export function useLoadUser() {
  const { $store } = useApp()
  const { task } = catchMixin()
  return task(() =>
    $store.dispatch(types_ac.GETUSERINFO, undefined, (error) => {
      throw error
    }),
  )
}
