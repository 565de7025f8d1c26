import { refuse } from '../answer.ts'
import { accountOf } from '../sample/people.ts'
import type { Person, World } from '../world.ts'

/** Somebody, by phone, account, id or nickname. */
export type Who = string
export const personCalled = (world: World, who: Who): Person =>
  world.personByName(String(who)) ??
  world.personById(String(who)) ??
  world.people.find(({ nickName }) => nickName === who) ??
  refuse(400, `Nobody is called ${who}`)

/** Makes so many of something: `many(count, (n) => houseOf(user, n))`. */
export const many = <Thing>(count: number, make: (n: number) => Thing): Thing[] =>
  Array.from({ length: count }, (_, n) => make(n))

const surnames = '王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯于董萧'
const names =
  '子涵 浩宇 欣怡 俊杰 梓萱 宇轩 诗琪 明哲 雅婷 天佑 思雨 志远 佳琪 文轩 晓彤 建华 丽娜 国强 梦洁 一凡 嘉豪 静'
/** New people without a phone, for a world that needs many. */
export const newPeople = (world: World, count: number, settings: Partial<Person>) =>
  many(count, () => {
    const seed = world.people.length
    const [surname, name] = [surnames[seed % surnames.length]!, names.split(' ')[seed % 22]!]
    return world.addPerson(accountOf({ phone: '', nickName: surname + name, ...settings }, 1000 + seed))
  })
