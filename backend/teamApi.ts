import { answers } from './answers.ts'
import type { World } from './world.ts'

const colours = ['#f66565', '#5b8def', '#35b37e', '#f5a623', '#9b6ef3', '#2bb5c6']

export const teamApi = (world: World) =>
  answers({
    GetOtherTeamMemebers: ({ user }) =>
      world.people
        .filter(({ id, teamId }) => !!teamId && teamId === user.teamId && id !== user.id)
        .map((person, index) => ({
          ...{ id: person.id, nickname: person.nickName, headPortrait: person.headPortrait },
          ...{ phoneNumber: person.phone, houseCount: world.housesOf(person).length },
          color: colours[index % colours.length],
        })),
  })
