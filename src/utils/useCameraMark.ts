import { watch } from 'vue'
import { useApp } from '@/useApp'

/** A note for the next launch, in case the phone ends the app while its camera is open. */
export function useCameraMark() {
  const { storage, $router, $store } = useApp()
  const unmark = () => storage.remove('cameraRestart')
  watch(
    () => $store.state.appStatus,
    (status) => status === 'show' && unmark(),
  )
  return {
    unmark,
    mark() {
      const code = $store.state.userInfo ? $store.state.userInfo.code : '匿名用户'
      const note = `${code}, 地址：${storage.get('currentFingerId')},url: ${$router.route.path}`
      storage.set('cameraRestart', `相机报错参考：${note}`)
    },
  }
}
