import { answers } from './answers.ts'
import { colleaguesOf, contactMatched, optionsOf, settingsOf } from './autoContact.ts'
import { coinsOf, tellConfig } from './coins.ts'
import { checkWeek } from './duties.ts'
import type { Person, World } from './world.ts'

/** Renters are contacted without the landlord. In a team only the administrator decides on it. */
export const autoContactApi = (world: World) => {
  const mayDecide = (user: Person) => !user.teamId || world.teamOf(user)?.bossId === user.id

  return answers({
    GetAutoContactOptions: ({ user }) => optionsOf(world, user),
    SetAutoContactOptions({ data, user }) {
      const { contactableCount } = optionsOf(world, user)
      const { dailyMaxContact = 1 } = data
      if (!mayDecide(user) || dailyMaxContact < 1 || dailyMaxContact > contactableCount) return false
      const settings = settingsOf(world, user)
      Object.assign(settings, data)
      for (const name of Object.keys(data)) settings.chosen.add(name as keyof typeof data)
      if (contactMatched(world, user)) world.callHub(user.id, { target: 'RefershMatchPage', arguments: [] })
      tellConfig(world, user)
      return true
    },
    EnableAutoContact({ user }) {
      const { config } = optionsOf(world, user)
      if (!mayDecide(user) || coinsOf(world, user) < config!.minBalance) return false
      Object.assign(settingsOf(world, user), { isOpen: true, waiting: new Set() })
      tellConfig(world, user)
      return true
    },
    DisableAutoContact({ user }) {
      if (!mayDecide(user)) return false
      settingsOf(world, user).isOpen = false
      tellConfig(world, user)
      return true
    },
    CheckTeamWorkPlan: ({ user }) => checkWeek(world, colleaguesOf(world, user)),
  })
}
