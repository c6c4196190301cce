/*
 * Checks which account and space a recording reaches when its user, team or token changes between
 * recording and sending. The tests make records, switch with become or selectSpace, send, and then
 * poll until a record has left the phone or rests in a known status. What atService finds depends
 * on the space that is current, so its place among the switches matters. Entries in ways lose
 * answers or cause a switch in the middle of a request.
 */
import { expect, test, vi } from 'vitest'
import { noteInvitedEntry, noteSpacePicked } from '@/common/team/invitedTeam'
import { dissolveTeam, requestTeamId } from '@/common/team/teamApi'
import { createTeam, loadTeams, selectSpace } from '@/common/team/teamSpaces'
import {
  checkLocalUpload,
  isForeignRecord,
  updateRecord,
  uploadLocalRecordById,
} from '../listStore'
import { replaceTeamToken, resetTeamSession, teamSession } from '../workspaceSession'
import {
  atService,
  become,
  becomes,
  isGone,
  noAnswer,
  recorded,
  send,
  startEmpty,
  staysUnclear,
  uploads,
  ways,
} from './testing/uploads'

// With `spy: true` the real functions stay in place but can be watched and replaced, which
// startEmpty relies on.
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/http/upload', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

startEmpty()

test('a recording lands in nobody else’s account, unless they ask for it', async () => {
  const record = await recorded()
  const own = await recorded()
  await become('13800000010')
  const later = await recorded()
  await send(record)
  await send(later)
  await isGone(later)
  // The check that took the second user's recording has passed this one over, although both were
  // 'waiting'.
  expect(record.status).toBe('waiting')

  await become('13800000004')
  await send(own)
  await isGone(own)
  // Nobody sends this one again: it was still 'waiting', so the check started for the other one
  // takes it along.
  await isGone(record)

  const lent = await recorded()
  expect(isForeignRecord(lent.id)).toBe(false)
  await become('13800000010')
  expect(isForeignRecord(lent.id)).toBe(true)
  await uploadLocalRecordById(lent.id, 'sync')
  await isGone(lent)
  expect(await atService(lent)).toHaveLength(1)
})

test('recordings follow their user into a team, but not along with an invitation', async () => {
  // The key belongs to the personal space. moveRecord empties it, so the sound has to be uploaded
  // anew for the team.
  const record = await recorded({ file_path_oss_key: 'app/original/personal.wav' })
  const { id } = await createTeam('Crew', '')
  noteInvitedEntry(id)
  const later = await recorded()
  await send(record)
  await send(later)
  await isGone(later)
  // The one upload is that of the later recording; a second would mean that the personal one had
  // gone along.
  expect([record.status, uploads().length]).toEqual(['waiting', 1])

  noteSpacePicked(id)
  checkLocalUpload('check')
  await isGone(record)
  expect(await atService(record)).toHaveLength(1)
  resetTeamSession()
  expect(await atService(record)).toEqual([])
})

test('a record whose team has gone is looked for here first, and goes here when its user asks', async () => {
  const loseEach = () =>
    ways.set('api/upload-v2', async (reach) => {
      // The request arrives and only its answer is lost: the service has the record, but the phone
      // can't know.
      await reach()
      return noAnswer
    })
  const crew = await createTeam('Crew', '')
  loseEach()
  ways.set('api/audio-list', async () => noAnswer)
  const [first, second] = [await recorded(), await recorded()]
  for (const record of [first, second]) {
    await send(record)
    await staysUnclear(record)
  }
  ways.clear()
  // Another phone changes the ID while this one is elsewhere.
  const { token } = teamSession
  await selectSpace('')
  const id = `crew-${Date.now()}`
  // The token was kept from before the switch, so the team can be renamed while the personal space
  // is current.
  await requestTeamId(token, id)
  await loadTeams()
  await selectSpace(id)
  checkLocalUpload('check')
  await isGone(first)
  await isGone(second)
  // If the ID had stayed the same, the steps above would have shown nothing about a renamed team.
  expect(crew.id).not.toBe(id)

  loseEach()
  ways.set('api/audio-list', async () => noAnswer)
  const late = await recorded()
  await send(late)
  await staysUnclear(late)
  ways.clear()
  await dissolveTeam(teamSession.token, id)
  await selectSpace('')
  // A retry of a 'create_pending' record goes through submitAgain; with its team dissolved, it
  // lands in the personal space.
  await uploadLocalRecordById(late.id, 'retry')
  await isGone(late)
  expect(await atService(late)).toHaveLength(1)
})

test.each([
  ['its token ends', () => replaceTeamToken('ended', '')],
  ['its user goes to the personal space', resetTeamSession],
] as const)('a team’s recording gets to the team although %s meanwhile', async (_, happen) => {
  const { id } = await createTeam('Crew', '')
  for (const url of ['api/tos/post-form-data', 'api/upload-v2']) {
    ways.set(url, (reach) => {
      // Cleared first, so the interruption happens once and whatever is asked afterwards goes
      // through unhindered.
      ways.clear()
      happen()
      return reach()
    })
    const record = await recorded()
    await send(record)
    await expect.poll(() => record.public_id).toBeTruthy()
    await selectSpace('')
    expect(await atService(record)).toEqual([])
    await selectSpace(id)
    expect(await atService(record)).toHaveLength(1)
    checkLocalUpload('check')
    await isGone(record)
  }
})

test('a raw recording of somebody else can be submitted after it was converted', async () => {
  const record = await recorded()
  // An empty text counts in a patch, so file_path is really emptied and only the raw file in
  // origin_path is left.
  await updateRecord(record.id, { origin_path: record.file_path, file_path: '' })
  await become('13800000010')
  await send(record)
  await expect.poll(() => record.file_path).toMatch(/m4a$/)
  await becomes(record, 'waiting')
})
