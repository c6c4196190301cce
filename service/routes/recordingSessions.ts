import { api, teamApi, type ApiRequest } from '../api.ts'
import { renewSession, startSession, stopSession } from '../data/recordingSessions.ts'
import type { Asker } from '../data/tokens.ts'
import { Refusal } from '../refusals.ts'
import type { World } from '../world.ts'

api.post('/api/recording-sessions', start)
api.put('/api/recording-sessions/:id/heartbeat', renew)
api.post('/api/recording-sessions/:id/stop', stop)

teamApi.post('/api/team/recording-sessions', start)
teamApi.put('/api/team/recording-sessions/:id/heartbeat', renew)
teamApi.post('/api/team/recording-sessions/:id/stop', stop)

interface SessionRequest {
  world: World
  asker: Asker
  params: { id: string }
}

function start({ world, incoming: { headers }, asker }: ApiRequest<string, Asker>) {
  const device = String(headers.uvid ?? '')
  const key = String(headers['idempotency-key'] ?? '')
  return answerFor(startSession(world, asker, { device, key }))
}

function renew({ world, asker, params }: SessionRequest) {
  return answerFor(renewSession(world, asker, params.id))
}

function stop({ world, asker, params }: SessionRequest) {
  return stopSession(world, asker, params.id)
}

function answerFor(session: ReturnType<typeof startSession>) {
  return session instanceof Refusal ? session : { session_id: session.id }
}
