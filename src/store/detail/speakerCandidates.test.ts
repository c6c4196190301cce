/*
 * Checks the sheet that names a speaker through its store, with apiRequest answering from a list
 * the tests share. openEditor() opens a sheet on that list, and save stands for the transcript
 * that takes the name. Deletions are noted by their address, so the tests can tell what was sent
 * apart from what the sheet shows.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest, type ApiRequestOptions } from '@/common/request'
import { createSpeakerCandidateStore } from './speakerCandidates'
import type { SpeakerEdit } from './transcriptSpeakers'

// With spy, the exports of the module keep working as they are; beforeEach then gives apiRequest
// its answers.
vi.mock('@/common/request', { spy: true })

const profile = (id: string, name: string) => ({
  source_type: 'profile',
  source_public_id: id,
  name,
  speaker_id: null,
  bound: false,
})

let items: object[] = []
let removed: string[] = []

beforeEach(() => {
  removed = []
  // Four of these eight are offered. Old is deleted, Unbound is not bound, Nowhere has no public
  // id, and the second p1 repeats the first. Ben's ids are 0, which must not pass for none.
  items = [
    profile('p1', 'Mia'),
    { ...profile('p2', 'Old'), source_status: ' Deleted ' },
    { source_type: 'audio_speaker', source_id: 0, name: 'Ben', speaker_id: 0, bound: true },
    { source_type: 'audio_speaker', source_id: 1, name: 'Unbound', speaker_id: 1, bound: false },
    { source_type: 'profile', source_id: 'p3', name: 'Nowhere', bound: true },
    { source_type: 'team_member', source_public_id: 'm1', source_id: 12, name: 'Kim' },
    profile('p1', 'Mia again'),
    profile('p4', 'Zoe'),
  ]
  vi.mocked(apiRequest).mockImplementation(async ({ method, url }: ApiRequestOptions) => {
    // The items stay as they are, so a name that vanishes after a removal was taken out by the
    // store itself.
    if (method === 'DELETE') removed.push(url)
    return { code: 200, message: '', data: { items } }
  })
})

const save = vi.fn<SpeakerEdit['save']>(async () => true)

async function openEditor() {
  const store = createSpeakerCandidateStore({
    identity: () => 'me',
    online: () => true,
    loggedIn: () => true,
    authorize: async () => true,
    denied: async () => false,
    notify: vi.fn<(text: string) => void>(),
    failedText: () => 'failed',
  })
  await store.open('one', { name: '', save }, 'Speaker 1')
  return store
}

const namesIn = ({ state }: Awaited<ReturnType<typeof openEditor>>) =>
  state.candidates.map(({ name }) => name)

test('only those who can be chosen are offered, the team first', async () => {
  const store = await openEditor()
  expect(namesIn(store)).toEqual(['Kim', 'Mia', 'Zoe', 'Ben'])
  expect(store.state.candidates[0]?.legacyMemberId).toBe('12')
})

test('a name that is typed is a new one, whoever was chosen before', async () => {
  const store = await openEditor()
  store.select(store.state.candidates[0]?.key ?? '')
  expect(store.state.name).toBe('Kim')
  store.setName('x'.repeat(51))
  // 51 characters are one too many, and the sheet stays open for the next try.
  expect(await store.submit()).toBe(false)
  store.setName('x'.repeat(50))
  expect(await store.submit()).toBe(true)
  expect(save.mock.lastCall?.slice(0, 3)).toEqual(['x'.repeat(50), 'all', undefined])
  expect(store.state.visible).toBe(false)
})

test('the names used lately are cleared one by one, unless the sheet was closed meanwhile', async () => {
  const store = await openEditor()
  const removal = store.prepareRemoval()
  expect(removal?.candidates).toHaveLength(2)
  expect(await removal?.run()).toBe(true)
  expect(removed).toEqual(['api/speaker-profiles/p1', 'api/speaker-profiles/p4'])
  expect(namesIn(store)).toEqual(['Kim', 'Ben'])

  const other = await openEditor()
  const late = other.prepareRemoval()
  other.close()
  // The removal belongs to the sheet it was prepared in, and that one has closed.
  expect(await late?.run()).toBe(false)
  expect(removed).toHaveLength(2)

  // What was confirmed goes on without the sheet, whatever became of the answers.
  const third = await openEditor()
  vi.mocked(apiRequest).mockImplementation(async ({ method, url }) => {
    if (method === 'GET') return { code: 200, message: '', data: { items: [] } }
    removed.push(url)
    return { code: removed.length === 3 ? 404 : -1, message: '', data: null }
  })
  // Two addresses are noted already. The first deletion makes three and gets 404, which counts as
  // gone; the second gets -1, and the empty list then shows that it worked.
  const removing = third.prepareRemoval()?.run()
  third.close()
  expect(await removing).toBe(true)
  expect(removed).toHaveLength(4)
})
