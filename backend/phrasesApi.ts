import { randomUUID } from 'node:crypto'
import type { CommonWord } from '../src/common/api/records/chat.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { REFUSED_WORD } from './hubMethods.ts'
import { sameId } from './ids.ts'
import { perWorld } from './perWorld.ts'
import { phrases as firstPhrases } from './sample/phrases.ts'
import type { Person, World } from './world.ts'

const MOST = 15
const MOST_TEXT = 150

/** By person. */
const phrases = perWorld(() => new Map<string, CommonWord[]>())

/** An entity stands for one character, a line break too. */
const lengthOf = (content: string) => content.replace(/&\w+;|&#\w+;|<br ?\/?>/g, ' ').length
function check(content: string) {
  if (!content.trim()) refuse(400, '请先输入内容')
  if (lengthOf(content) > MOST_TEXT) refuse(400, `常用语最多${MOST_TEXT}个字`)
  if (content.includes(REFUSED_WORD)) refuse(400, `您输入的内容涉及非法内容“<b>${REFUSED_WORD}</b>”`)
}

/** Common phrases. */
export const phrasesApi = (world: World) => {
  function phrasesOf({ id }: Person) {
    const known = phrases(world).get(id)
    if (known) return known
    const own = firstPhrases.map((phrase) => ({ ...phrase, id: randomUUID(), disableEdit: true }))
    phrases(world).set(id, own)
    return own
  }
  const find = (user: Person, id: string) =>
    phrasesOf(user).find((phrase) => sameId(phrase.id, id)) ?? refuse(400, '常用语不存在')
  const findOwn = (user: Person, id: string) => {
    const phrase = find(user, id)
    return phrase.disableEdit ? refuse(400, '无法编辑系统默认常用语') : phrase
  }
  function remove(user: Person, id: string) {
    const list = phrasesOf(user)
    return list.splice(list.indexOf(find(user, id)), 1)
  }

  return answers({
    GetCommonWords: ({ user }) => phrasesOf(user),
    AddCommonWords({ data: { content, type }, user }) {
      check(content)
      const list = phrasesOf(user)
      if (list.length >= MOST) refuse(400, `最多只能添加${MOST}条常用语`)
      const id = randomUUID()
      list.unshift({ id, content, type, disableEdit: false })
      return id
    },
    EditCommonWordById({ args: [id], data: { content, type }, user }) {
      check(content)
      Object.assign(findOwn(user, id), { content, type })
    },
    EditCommonWordTypeById: ({ args: [id], data: { data: type }, user }) => void (findOwn(user, id).type = type),
    SetCommonWordTopById: ({ args: [id], user }) => void phrasesOf(user).unshift(...remove(user, id)),
    RemoveCommonWordById: ({ args: [id], user }) => void remove(user, id),
  })
}
