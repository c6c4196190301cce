import type { ServiceAndPhone } from './phone.ts'
import { phoneAt } from './phoneAt.ts'

export type Person = Awaited<ReturnType<typeof signInPerson>>

/** Somebody with two phones: one in the personal space, the other one in a team. */
export async function signInPerson(service: ServiceAndPhone, number: string) {
  const newPhone = () => phoneAt(service.address, () => service.printed.join('\n'))
  const [personal, inTeam] = [newPhone(), newPhone()]
  await personal.signIn(number)
  const id = String((await personal.call('GET', 'api/userinfo')).data.user_id)
  return {
    id,
    personal: personal.call,
    team: inTeam.call,
    /** The phone that is in the team. */
    phone: inTeam,
    async enter(team: string) {
      const answer = await personal.call('POST', `api/teams/${team}/switch`)
      inTeam.use(String(answer.data?.team_token))
      return answer
    },
    /** The ids of the teams that somebody is in. */
    async teams() {
      const { data } = await personal.call('GET', 'api/teams')
      return (data.list as { public_id: string }[]).map(({ public_id }) => public_id)
    },
  }
}

/** One of the sample people, in the team that they share. */
export async function signInToSampleTeam(service: ServiceAndPhone, { phone }: { phone: string }) {
  const person = await signInPerson(service, phone)
  const [team = ''] = await person.teams()
  await person.enter(team)
  return person
}
