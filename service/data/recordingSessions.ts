import { randomUUID } from 'node:crypto'
import { refuse, type Refusal } from '../refusals.ts'
import { joined, type Stretch } from '../speech/stretches.ts'
import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'
import { onSpaceEnd } from './spaces.ts'
import type { Asker } from './tokens.ts'
import { anyConversation } from './transcripts.ts'
import { troubleIn } from './troubles.ts'

/** A recording that runs, or ran. It is kept for ever: its sound may come months later. */
export interface RecordingSession {
  id: string
  account: string
  space: string
  /** The phone that records; "" when it doesn't say. */
  device: string
  /** The same recording asks with the same key, however often. */
  key: string
  /** In a team, the recording that an account starts last takes the place of its others. */
  state: 'open' | 'stopped' | 'replaced'
  /** When the phone last said that it records. */
  renewedAt: number
  /** The conversation that the speech recognition hears, and how many of its sentences went by. */
  conversation: string
  sentences: number
  /** Whose sound it got and whose words the phone has. */
  heard?: Stretch[]
  /** Sentences that began since. Where the phone's next sound begins tells which of them it has. */
  begun?: BegunSentence[]
}

interface BegunSentence {
  /** Of its first word, in milliseconds of the recording. */
  end: number
  /** How many there were with it. */
  sentences: number
}

const sessions = table<RecordingSession>('recordingSessions')
const lease = 60_000
const day = 24 * 60 * 60 * 1000

/** How the app knows that a team may not record for a while. */
export const frozen = 'TEAM_RECORDING_FROZEN'

/** In a team, an account records on one device at a time. */
export function startSession(
  world: World,
  { account, space }: Asker,
  { device, key }: Pick<RecordingSession, 'device' | 'key'>,
): RecordingSession | Refusal {
  const own = sessions(world)
    .all()
    .filter((session) => session.account === account.id && session.space === space)
  const known = own.find((session) => key && session.key === key)
  const others = own.filter((session) => session !== known && session.state === 'open')
  if (space !== account.id) {
    if (troubleIn(world).kind === 'freeze') return frozenTeam()
    if (others.some((other) => isLive(other) && !isSameDevice(other, device)))
      return alreadyRecording
    for (const other of others) sessions(world).put({ ...other, state: 'replaced' })
  }
  const session: RecordingSession = {
    ...(known ?? {
      id: `rec_${randomUUID()}`,
      account: account.id,
      space,
      key,
      conversation: anyConversation(),
      sentences: 0,
    }),
    device,
    state: 'open',
    renewedAt: Date.now(),
  }
  sessions(world).put(session)
  return session
}

function isLive({ renewedAt }: RecordingSession) {
  return Date.now() - renewedAt < lease
}

function isSameDevice(session: RecordingSession, device: string) {
  return device !== '' && session.device === device
}

/** A lease that ran out goes on, too: it only lets another device start. */
export function renewSession(world: World, asker: Asker, id: string): RecordingSession | Refusal {
  const session = findSession(world, asker, id)
  if (session?.state === 'replaced') return replaced
  if (session?.state !== 'open') return asker.membership ? unknownTeamSession : unknownSession
  const renewed = { ...session, renewedAt: Date.now() }
  sessions(world).put(renewed)
  return renewed
}

export function stopSession(world: World, asker: Asker, id: string): Refusal | undefined {
  const session = findSession(world, asker, id)
  if (!session) return asker.membership ? unknownTeamSession : unknownSession
  if (session.state === 'open') sessions(world).put({ ...session, state: 'stopped' })
}

/** Also finds those that ended. */
export function findSession(world: World, { account, space }: Asker, id: string) {
  const session = sessions(world).get(id)
  return session?.account === account.id && session.space === space ? session : undefined
}

/** What the speech recognition hears in it; undefined once the session is gone. */
export function conversationIn(world: World, id: string) {
  return sessions(world).get(id)?.conversation
}

/** Another connection of the same recording goes on behind it, and may have noted more already. */
export function noteHeard(world: World, id: string, stretch: Stretch, count: number) {
  const session = sessions(world).get(id)
  if (!session) return
  const sentences = Math.max(session.sentences, count)
  const heard = joined([...(session.heard ?? []), stretch])
  const begun = session.begun?.filter((one) => one.sentences > sentences)
  sessions(world).put({ ...session, heard, sentences, begun })
}

export function noteBegun(world: World, id: string, latest: BegunSentence) {
  const session = sessions(world).get(id)
  if (session) sessions(world).put({ ...session, begun: [...(session.begun ?? []), latest] })
}

/** The last one of which the phone has a word, when it goes on from there with another connection. */
export function lastBegunBefore(world: World, id: string, position: number) {
  const session = sessions(world).get(id)
  if (!session?.begun?.length) return undefined
  const begun = session.begun.filter(({ end }) => end <= position)
  sessions(world).put({ ...session, begun })
  return begun.at(-1)
}

onAccountEnd((world, { id }) => sessions(world).removeWhere(({ account }) => account === id))

onSpaceEnd((world, ended) => sessions(world).removeWhere(({ space }) => space === ended))

/** For uploads: in the personal space, the app then sends its recording without the session. */
export const unknownSession = noSuchSession('RECORDING_SESSION_NOT_FOUND')

function noSuchSession(error_code: string) {
  return refuse(
    404,
    [
      '录音会话不存在',
      '錄音工作階段不存在',
      'The service doesn’t know this recording',
      'この録音のセッションが見つかりません',
    ],
    { error_code },
  )
}

const unknownTeamSession = noSuchSession('TEAM_RECORDING_SESSION_NOT_FOUND')

const replaced = refuse(
  409,
  [
    '录音已在其他设备上开始',
    '錄音已在其他裝置上開始',
    'Another device has started to record',
    '別の端末で録音が始まりました',
  ],
  { error_code: 'TEAM_RECORDING_SESSION_REPLACED' },
)

const alreadyRecording = refuse(
  409,
  [
    '当前账号已在其他设备录制，请结束后再试',
    '目前帳號已在其他裝置錄製，請結束後再試',
    'This account is recording on another device. End that recording first.',
    'このアカウントは別の端末で録音中です。終了してからもう一度お試しください。',
  ],
  { error_code: 'TEAM_RECORDING_ALREADY_ACTIVE' },
)

function frozenTeam() {
  const ends_at = new Date(Date.now() + day).toISOString()
  return refuse(
    403,
    [
      '团队录制功能已暂时冻结',
      '團隊錄製功能已暫時凍結',
      'Team recording temporarily suspended',
      'チームの録音機能は一時停止中です',
    ],
    { error_code: frozen, recording_freeze: { reason: '', ends_at } },
  )
}
