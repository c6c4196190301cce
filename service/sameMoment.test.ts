/*
 * Sends pairs of requests at the same moment and checks that neither leaves something behind that
 * the other should have removed. All tests share one service and one data folder, with a team of
 * two and a third person on the service's own phone. Two tests look into the saved rows rather
 * than at answers, because a leftover might not show in any answer. Which request wins is open, so
 * the checks have to hold for either order.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { signInPerson, type Person } from './testing/person.ts'
import { startServiceAndPhone, type ServiceAndPhone } from './testing/phone.ts'
import { savedRows } from './testing/savedRows.ts'

// Two people, or two phones of one, want something else while the service reads a large file.

let dataFolder: string
let service: ServiceAndPhone
let owner: Person
let member: Person
// The order matters: the link exists only once the owner has entered the team, and the member can
// enter only after joining by it.
beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-same-moment-'))
  service = await startServiceAndPhone({ dataFolder })
  owner = await signInPerson(service, '13900000001')
  member = await signInPerson(service, '13900000002')
  const { data: made } = await owner.personal('POST', 'api/teams', { name: 'Design' })
  const { public_id: team } = made.team as { public_id: string }
  await owner.enter(team)
  const { data: link } = await owner.team('POST', 'api/team/join-link')
  await member.personal('POST', 'api/team-join', { token: link.token })
  await member.enter(team)
  // newRecord uploads as this person, outside the team.
  await service.phone.signIn('13900000003')
})
afterAll(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

/**
 * The second argument fills the four bytes up with zeros to 104, so 20,000 frames make a file of
 * 2,080,000 bytes.
 */
const frame = Buffer.concat([Buffer.from([0xff, 0xfb, 0x10, 0xc4])], 104)
const longSound = new Blob([Buffer.concat(Array.from({ length: 20_000 }, () => frame))])

/**
 * Returns the key, so that an upload can stand right where its key is needed.
 */
async function upload(phone: ServiceAndPhone['phone'], key: string, contents: Blob) {
  expect((await phone.post(await phone.signedForm(key), contents)).status).toBe(204)
  return key
}

/** With a live transcript of so many sentences. */
async function newRecord(name: string, sentences: number) {
  // One sentence a second, each 900 ms long: number 2 lasts from 2000 to 2900. Every one ends in a
  // comma, and the Blob joins them without anything between.
  const live = Array.from({ length: sentences }, (_, number) => {
    const begin_time = number * 1000
    const sentence = { begin_time, sentence_end: true, end_time: begin_time + 900, text: 'Yes' }
    return `${JSON.stringify(sentence)},`
  })
  const { phone } = service
  const { data } = await phone.call('POST', 'api/upload-v2', {
    oss_key: await upload(phone, `app/original/${name}.mp3`, longSound),
    transcript_oss_key: await upload(phone, `app/transcription/${name}.txt`, new Blob(live)),
  })
  return String(data.public_id)
}

test('what somebody writes into a recording that is being deleted goes with it', async () => {
  const { call } = service.phone
  // Functions rather than requests, so that an edit starts only together with its deletion.
  const edits: ((id: string) => ReturnType<typeof call>)[] = [
    (id) => {
      const sentences = [{ sentence_id: 0, text: 'No' }]
      return call('PUT', `api/audio/${id}/transcript/sentences`, { channel_id: 0, sentences })
    },
    (id) => {
      const voice = { audio_public_id: id, speaker_id: 0, name: 'Mia' }
      return call('POST', 'api/audio/speaker-name-map', voice)
    },
    (id) => {
      const target = { type: 'new_profile', name: 'Zoe' }
      const sentence = { channel_id: 0, sentence_id: 0, target }
      return call('PUT', `api/audio/${id}/transcript/sentence/speaker`, sentence)
    },
  ]
  const ids: string[] = []
  // A recording for each edit, with 3000 sentences so that reading its transcript takes a while.
  for (const place of edits.keys()) ids.push(await newRecord(`deleted-${place}`, 3000))
  // The service has the latest transcripts at hand.
  for (const name of ['a', 'b', 'c', 'd']) await newRecord(name, 1)
  for (const [place, edit] of edits.entries()) {
    const id = ids[place] ?? ''
    // The answers don't matter here, as the edit may come before or after the deletion. In both
    // cases no saved row may mention the recording.
    await Promise.all([edit(id), call('DELETE', `api/audio-delete/${id}`)])
    expect((await savedRows(dataFolder)).filter((row) => row.includes(id))).toEqual([])
  }
})

test('no recording stays in a team with somebody who is removed while it arrives', async () => {
  // The file is uploaded beforehand, so that only making the record coincides with the removal.
  const oss_key = await upload(member.phone, 'app/original/team.mp3', longSound)
  await Promise.all([
    member.team('POST', 'api/upload-v2', { oss_key }),
    owner.team('POST', `api/team/members/${member.id}/remove`, { receiver_user_id: owner.id }),
  ])
  // Looks for the member as manager in the raw JSON of a row, whatever kind of row it is.
  const isTheirs = (row: string) => row.includes(`"manager":"${member.id}"`)
  expect((await savedRows(dataFolder)).filter(isTheirs)).toEqual([])
})

test('a player that loads a sound while it is deleted gets it, or hears that it is gone', async () => {
  const { phone } = service
  const id = await newRecord('played', 1)
  const { data } = await phone.call('GET', `api/audio-detail/${id}`)
  // The request looks like that of a browser's audio player.
  const headers = { 'Sec-Fetch-Dest': 'audio', 'User-Agent': 'Chrome/140.0' }
  const [answer] = await Promise.all([
    fetch(String(data.file_public_url), { headers }),
    phone.call('DELETE', `api/audio-delete/${id}`),
  ])
  // Either order is fine, but any other status, such as a server error, is not.
  expect([200, 404]).toContain(answer.status)
})
