import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { perWorld } from './perWorld.ts'
import { helpTexts } from './sample/helpTexts.ts'
import { createQuestions, questionTypes } from './sample/questions.ts'
import type { World } from './world.ts'

export const questions = perWorld(createQuestions)

export const helpCenterApi = (world: World) =>
  answers({
    GetHelpCenterContentByModule: ({ args: [module] }) => helpTexts[module] ?? refuse(400, '内容不存在'),
    GetHelpFaqTypes: () => questionTypes,
    GetHelpFaqList: ({ data }) =>
      questions(world)
        .map(({ type, title, content }, index) => ({ type, row: { id: index + 1, title, content } }))
        .filter(({ type }) => type === Number(data.type))
        .map(({ row }) => row),
  })
