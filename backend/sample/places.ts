import type { Country } from '../../src/common/api/records/common.ts'

type Place = [district: string, location: string, address: string, lat: number, lng: number]
interface City {
  country: Country
  /** What stands before the city's name on a card. */
  region?: string
  places: Place[]
  areas: [district: string, name: string][]
}

export const cities: Record<string, City> = {
  深圳市: {
    country: 19,
    places: [
      ['南山区', '高新园地铁站', '深南大道9966号', 22.54048, 113.95407],
      ['福田区', '车公庙地铁站', '深南大道与香蜜湖路交汇处', 22.53567, 114.02577],
      ['龙华区', '深圳北站', '致远中路28号', 22.60973, 114.02907],
      ['宝安区', '宝安中心地铁站', '创业一路与宝兴路交汇处', 22.55436, 113.88686],
      ['福田区', '华强北', '华强北路1002号', 22.54742, 114.08627],
      ['龙岗区', '坂田地铁站', '坂雪岗大道', 22.63246, 114.07021],
    ],
    areas: [
      ['南山区', '后海'],
      ['南山区', '蛇口'],
      ['福田区', '景田'],
      ['罗湖区', '东门'],
      ['龙华区', '民治'],
      ['宝安区', '西乡'],
    ],
  },
  广州市: {
    country: 19,
    places: [
      ['天河区', '体育西路地铁站', '天河路与体育西路交汇处', 23.13171, 113.32152],
      ['海珠区', '客村地铁站', '新港中路', 23.09621, 113.32069],
      ['番禺区', '汉溪长隆地铁站', '汉溪大道东', 22.99498, 113.33062],
      ['白云区', '嘉禾望岗地铁站', '鹤龙一路', 23.23651, 113.28418],
    ],
    areas: [
      ['天河区', '珠江新城'],
      ['越秀区', '东山口'],
      ['荔湾区', '西关'],
    ],
  },
  北京市: {
    country: 19,
    places: [
      ['海淀区', '西二旗地铁站', '上地东路', 40.05326, 116.30603],
      ['朝阳区', '望京SOHO', '望京街10号', 39.99686, 116.48105],
      ['昌平区', '回龙观地铁站', '回龙观西大街', 40.07086, 116.33624],
      ['朝阳区', '国贸', '建国门外大街1号', 39.90923, 116.45973],
    ],
    areas: [
      ['海淀区', '五道口'],
      ['朝阳区', '三里屯'],
      ['东城区', '东直门'],
    ],
  },
  上海市: {
    country: 19,
    places: [
      ['浦东新区', '张江高科地铁站', '祖冲之路', 31.20244, 121.58853],
      ['徐汇区', '徐家汇地铁站', '虹桥路1号', 31.19432, 121.43694],
      ['闵行区', '莘庄地铁站', '沪闵路', 31.11137, 121.38553],
      ['杨浦区', '五角场', '淞沪路8号', 31.29914, 121.51439],
    ],
    areas: [
      ['静安区', '静安寺'],
      ['长宁区', '中山公园'],
      ['浦东新区', '陆家嘴'],
    ],
  },
  杭州市: {
    country: 19,
    places: [
      ['余杭区', '未来科技城', '文一西路998号', 30.27957, 120.02311],
      ['滨江区', '江陵路地铁站', '江南大道', 30.20874, 120.21617],
      ['西湖区', '黄龙体育中心', '黄龙路1号', 30.26782, 120.13217],
    ],
    areas: [
      ['上城区', '钱江新城'],
      ['拱墅区', '武林广场'],
    ],
  },
  成都市: {
    country: 19,
    places: [
      ['武侯区', '天府三街地铁站', '天府大道中段', 30.54677, 104.06866],
      ['锦江区', '春熙路', '总府路15号', 30.65713, 104.08018],
      ['金牛区', '茶店子地铁站', '一品天下大街', 30.70751, 104.02612],
    ],
    areas: [
      ['武侯区', '桐梓林'],
      ['成华区', '建设路'],
    ],
  },
  高雄市: {
    country: 19,
    region: '台湾省',
    places: [['前镇区', '三多商圈站', '中山二路', 22.61391, 120.30473]],
    areas: [['前镇区', '草衙']],
  },
  伦敦市: {
    country: 20,
    region: '英国',
    places: [
      ['伦敦市', "King's Cross", 'Euston Road, London N1 9AL', 51.53086, -0.12331],
      ['伦敦市', 'Canary Wharf', 'Upper Bank Street, London E14', 51.50354, -0.01872],
    ],
    areas: [],
  },
}
/** Whether a city is meant by a name: '英国' and '台湾' stand for all cities there. */
export const isCityOf = (city: string, name: string) =>
  city === name || !!(name && cities[city]?.region?.startsWith(name))

/** The business areas of all cities, each with its id. */
export const businessAreas = Object.entries(cities).flatMap(([city, { areas }], index) =>
  areas.map(([districtName, businessName], place) => ({
    id: 100 * (index + 1) + place,
    city,
    districtName,
    businessName,
  })),
)
