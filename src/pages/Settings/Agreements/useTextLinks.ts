import { useApp } from '@/useApp'

/** Follows the links in the platform's texts. */
export function useTextLinks() {
  const { $router } = useApp()
  return (address: string) => {
    if (address.includes('cancellation')) void $router.push('Cancellation', { info: 'fromApp' })
    else if (address.includes('permission')) void $router.push('Agreements', { target: 'permission' })
    else void $router.push('Links', { url: address })
  }
}
