import type { MapPlace } from '@/platform/map'

/** Nobody lets a home in one of these. */
const notHomes = [
  ...['机构团体', '旅游景点', '文化场馆', '教育学校'],
  ...['地名地址:自然地名', '地名地址:道路名', '基础设施'],
]
/** What the user reads in place of a category's last level. */
const words: Record<string, string[]> = {
  机构团体: ['其它机构团体', '机构团体附属'],
  旅游景点: ['景点公园附属', '其它旅游景点'],
  文化场馆: ['其它文化场馆'],
  教育机构: ['培训', '教育学校附属', '其它教育学校'],
  公共设施: [
    ...['交通服务相关', '其它交通设施', '机场附属', '火车站附属', '其它交通设施附属', '票务服务', '公共设施'],
    ...['道路附属', '其它基础设施', '其它道路附属'],
  ],
}

export const isHome = ({ category }: MapPlace) => !notHomes.some((kind) => category.includes(kind))

/** '教育机构' for '教育学校:其它教育学校' */
export function wordFor({ category }: MapPlace) {
  const level = category.split(':').at(-1)!
  return Object.keys(words).find((word) => words[word]!.includes(level)) ?? level
}
