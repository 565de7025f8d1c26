import { questions } from '../helpCenterApi.ts'
import { questionTypes } from '../sample/questions.ts'
import type { Person, World } from '../world.ts'
import { many } from './deeds.ts'

export const helpDeeds = {
  /** So many more questions stand in the help centre, shared among its groups. */
  addQuestions(world: World, _editor: Person, { count }: { count: number }) {
    const added = many(count, (n) => ({
      type: questionTypes[n % questionTypes.length]!.id,
      title: `第${n + 1}个常见问题${'，说得更详细一些'.repeat(n % 3)}？`,
      content: '答案在这里。\n'.repeat((n % 9) + 1),
    }))
    questions(world).push(...added)
  },
}
