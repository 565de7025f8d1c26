import type { RechargeCatalog } from '../../src/common/api/records/coin.ts'

type Scheme = RechargeCatalog['vbRechargeTypes'][number]
const scheme = (price: number, coins: number, givingAmount = 0): Scheme => ({
  id: `coins_${price}`,
  price,
  amount: coins + givingAmount,
  givingAmount,
  desc: givingAmount ? `多送 ${givingAmount.toLocaleString('en')} 维币，立即到账` : '此套餐没有赠送',
})
export const schemes: Scheme[] = [
  scheme(10, 100),
  scheme(50, 500, 50),
  scheme(100, 1000, 200),
  scheme(300, 3000, 800),
  scheme(500, 5000, 1500),
  scheme(1000, 10_000, 5000),
  scheme(1, 10),
]
/** Sold on iPhones, one of each to a person. */
export const goods: NonNullable<RechargeCatalog['productTypes']> = [
  { id: 'cup', name: '维途定制陶瓷杯', url: 'uploads/sample/goods-cup.svg', price: 68 },
  { id: 'key', name: '智能门锁贴牌钥匙扣套装', url: 'uploads/sample/goods-key.svg', price: 128 },
  { id: 'umbrella', name: '看房晴雨伞', url: 'uploads/sample/goods-umbrella.svg', price: 99 },
]

/** Who takes no part gets no bonus. */
export const NO_BONUS = 1
export const promotion: NonNullable<RechargeCatalog['active']> = {
  activeTitle: '春季找房季：充值最高多送 50% 维币',
  activeSubTitle: '活动优惠',
  activePlaceholder: '选好套餐，最高多送 5,000 维币',
  activeOptions: [
    { optionId: NO_BONUS, title: '不参加活动', desc: '不参加活动' },
    { optionId: 2, title: '充值多送维币', desc: '充值多送维币，立即到账' },
    { optionId: 3, title: '维币加优惠券', desc: '另送一张下次可用的优惠券' },
  ],
  activeOptionIndex: 1,
  showSchemeSubTitle: true,
  showSubTitle: true,
}
