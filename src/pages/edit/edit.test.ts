/*
 * Opens the two card editor pages on a made-up editing session and checks what they hand back to
 * it. `openEditor` sets the session before it opens the page, and the page's calls to `save` and
 * `keep` are then compared with what was typed. Each test begins on the home page with a save that
 * succeeds, and returning to that page is the sign that an editor has closed.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { isTopPage, openPage, restartAt } from '@/platform/pages/pages'
import { getCardEditorSession, type CardEditorSession } from '@/store/detail/cardEditorSession'
import { teamSession } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import EditPage from './edit.vue'
import SpeakerPage from './speaker.vue'

// The module keeps its real behaviour, but its functions become spies, so `getCardEditorSession`
// can be given a result below.
vi.mock('@/store/detail/cardEditorSession', { spy: true })

const save = vi.fn<CardEditorSession['save']>()
const keep = vi.fn<CardEditorSession['keep']>()
const isAt = (route: string) => vi.waitUntil(() => isTopPage(route))

beforeAll(async () => {
  setAppLocale('en-US')
  await startPages([
    pageOf('/pages/index/index', { render: () => 'Home' }, { isEntry: true }),
    pageOf('/pages/edit/edit', EditPage),
    pageOf('/pages/edit/speaker', SpeakerPage),
  ])
})
beforeEach(async () => {
  // Clears calls and results of the previous test, so that `save.mock.calls[0]` is the first save
  // of the current one.
  save.mockReset().mockResolvedValue(true)
  await restartAt('/pages/index/index')
  // A page is still there while it moves away.
  await vi.waitUntil(() => !document.querySelector('textarea'))
})

async function openEditor(kind: string, content: string) {
  const card = { id: 'crd', audioId: 'aud', kind, title: '', content }
  const session: CardEditorSession = { ...card, draft: null, keep, isValid: () => true, save }
  // Must come before the page opens. The key in the address can be anything, since the spy returns
  // this session regardless.
  vi.mocked(getCardEditorSession).mockReturnValue(session)
  const route = `pages/edit/${kind === 'speaker_summary' ? 'speaker' : 'edit'}`
  await openPage(`/${route}?editor_key=key`)
  await isAt(route)
}

test('what the speakers said is changed, and all else in it stays', async () => {
  // The extra `mood` and `version` are there to prove that fields the page does not edit come
  // through. Speaker 1 has no summary yet, so the save must add an entry and leave that of speaker
  // 0 alone.
  const content = [
    { speaker: 0, content: 'Much', mood: 'glad' },
    { speaker: 1, content: 'More' },
  ]
  const summary = [{ speaker: 0, content: 'Short' }]
  await openEditor('speaker_summary', JSON.stringify({ summary, content, version: 2 }))
  // Labels count from 1, so "Speaker2" is the entry with speaker 1.
  await expect.element(page.getByText('Speaker2')).toBeVisible()
  await userEvent.fill(page.getByPlaceholder('Edit this summary').last(), 'Shorter')
  await userEvent.click(page.getByRole('button', { name: 'Done' }))
  await isAt('pages/index/index')
  expect(JSON.parse(save.mock.calls[0]?.[0] ?? '')).toEqual({
    summary: [...summary, { speaker: 1, content: 'Shorter' }],
    content,
    version: 2,
  })
})

test('a text that could not be saved stays, until the user goes to another space', async () => {
  await openEditor('summary', 'As it was')
  // Replaces the default from `beforeEach`: the save ends normally but reports false, so the page
  // has to stay open with the text.
  save.mockResolvedValue(false)
  const field = page.getByRole('textbox', { name: 'Edit', exact: true })
  await userEvent.fill(field, 'Better')
  await userEvent.click(page.getByRole('button', { name: 'Done' }))
  await vi.waitFor(() => expect(save).toHaveBeenCalledExactlyOnceWith('Better'))
  await expect.element(field).toHaveValue('Better')
  expect(isTopPage('pages/edit/edit')).toBe(true)
  expect(keep).toHaveBeenLastCalledWith('Better')

  // Moving to another team must close the editor without a further tap.
  teamSession.teamId = 't1'
  await isAt('pages/index/index')
  // The text handed over last has not been replaced by null, so leaving this way does not discard
  // it.
  expect(keep).not.toHaveBeenCalledWith(null)
})
