import type { WantedPlace } from '@/common/api/records/common'
import type { TenancyItem } from '@/common/api/records/tenancy'
import { catchMixin } from '@/common/utils/catchMixin'
import { useApp } from '@/useApp'

const marker = ({ lat, lng, location, address }: WantedPlace) => ({
  coord: `${lat},${lng}`,
  title: location,
  addr: address,
})

type Placed = Pick<TenancyItem, 'id' | 'country' | 'isMultiple' | keyof WantedPlace>

/** Shows the places of a request on the map. */
export function useLookArea() {
  const { api, $router } = useApp()
  const { openError, mask } = catchMixin()

  async function placesOf({ id, isMultiple, lat, lng, location, address }: Placed) {
    if (!isMultiple) return [{ lat, lng, location, address }]
    const unmask = mask()
    try {
      return await api.GetRentalAddress(id)
    } finally {
      unmask()
    }
  }
  return async (tenancy: Placed) => {
    if (tenancy.country === 20) return openError({ desc: '海外地址暂不支持查看地图喔！', type: 2 })
    try {
      const places = await placesOf(tenancy)
      await $router.push('MapShow', { marker: JSON.stringify(places.map(marker)), type: tenancy.isMultiple ? 1 : 0 })
    } catch (error) {
      openError(error)
    }
  }
}
