import { isPicture } from '@/app/pictures'

const action = { NOT_ALLOW_GIF: 'not_allow_gif' } as const
type Action = (typeof action)[keyof typeof action]
/** The endings that each action does not take. */
const refused = new Map<Action, string[]>([[action.NOT_ALLOW_GIF, ['gif']]])

/** Whether all files are pictures that may be used, by the endings of their names. */
export const imageTypeCheck = {
  action,
  verify(wanted: Action, names: readonly string[]) {
    const endings = refused.get(wanted)
    return !!endings && names.every((name) => name.includes('.') && isPicture(name, endings))
  },
}
