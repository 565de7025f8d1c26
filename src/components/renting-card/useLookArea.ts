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
  const { openError, task } = catchMixin()
  const loadPlaces = task(api.GetRentalAddress)

  return async (tenancy: Placed) => {
    if (tenancy.country === 20) return openError({ desc: '海外地址暂不支持查看地图喔！', type: 2 })
    const { id, isMultiple } = tenancy
    const places = isMultiple ? (await loadPlaces(id))?.data : [tenancy]
    if (places) await $router.push('MapShow', { marker: JSON.stringify(places.map(marker)), type: isMultiple ? 1 : 0 })
  }
}
