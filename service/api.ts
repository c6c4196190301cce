import type { ParamKeys } from 'hono/types'
import type { IncomingMessage } from 'node:http'
import { isManager, type Member, type Membership } from './data/teams.ts'
import { readAsker, type Asker } from './data/tokens.ts'
import { hosts, type Visit } from './hosts.ts'
import { readJsonObject, readText, type JsonObject } from './json.ts'
import { envelope } from './plumbing/envelope.ts'
import { Refusal, refusals } from './refusals.ts'

/** A request to the JSON API. */
export interface ApiRequest<Path extends string, Who> extends Visit {
  asker: Who
  /** The parts of the path with a name, such as `:id`. */
  params: Record<ParamKeys<Path>, string>
  query: Record<string, string | undefined>
  body: JsonObject
}

/**
 * Endpoints for people who signed in. What the handler returns is the `data` of the answer. When it
 * throws, nothing that it wrote remains, unless it is an `async` one.
 */
export const api = endpoints((asker) => asker)

/** Endpoints for everybody. */
export const publicApi = endpoints((asker) => (asker instanceof Refusal ? undefined : asker))

/** Endpoints of a team, for its members. */
export const teamApi = endpoints(readTeamAsker)

/** Endpoints of a team, for those who run it. */
export const managerApi = endpoints((asker) => admitIf(isManager, asker))

/** Endpoints of a team, for its owner. */
export const ownerApi = endpoints((asker) => admitIf(({ role }) => role === 'owner', asker))

export type TeamAsker = Asker & Membership

function readTeamAsker(asker: Asker | Refusal): TeamAsker | Refusal {
  if (asker instanceof Refusal) return asker
  return asker.membership ? { ...asker, ...asker.membership } : refusals.notAllowed
}

function admitIf(isAllowed: (member: Member) => boolean, asker: Asker | Refusal) {
  const who = readTeamAsker(asker)
  return who instanceof Refusal || isAllowed(who.member) ? who : refusals.notAllowed
}

/** `admit` gives who asks in the form that the handlers want, or refuses them. */
function endpoints<Who>(admit: (asker: Asker | Refusal) => Who | Refusal) {
  const method =
    (name: string) =>
    <Path extends string>(path: Path, handler: (request: ApiRequest<Path, Who>) => unknown) => {
      hosts.api.on(name, path as string, async ({ req, env }) => {
        const locale = req.header('locale')
        const authorization = req.header('authorization') ?? ''
        const body = await readBody(env.incoming)
        // Whatever was read before the body arrived may have changed since.
        const asker = admit(readAsker(env.world, authorization, req))
        if (asker instanceof Refusal) return envelope(asker, locale)
        if (!body) return envelope(refusals.invalid, locale)

        const params = req.param() as Record<ParamKeys<Path>, string>
        const request = { ...env, asker, params, query: req.query(), body }
        const saved = env.world.state.trackSaves()
        const answer = await env.world.state.allOrNothing(() => handler(request))
        // Whoever hears of a record may delete the only other copy of it: it must be on disk by now.
        await saved()
        return answer instanceof Response ? answer : envelope(answer, locale)
      })
    }

  return {
    get: method('GET'),
    post: method('POST'),
    put: method('PUT'),
    patch: method('PATCH'),
    delete: method('DELETE'),
  }
}

/** Forms and the like stay unread, for the handler itself. */
async function readBody(incoming: IncomingMessage) {
  const isJson = incoming.headers['content-type']?.startsWith('application/json')
  return isJson ? readJsonObject((await readText(incoming)) || '{}') : {}
}
