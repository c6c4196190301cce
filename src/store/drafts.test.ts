/*
 * Checks how typed texts are kept per user and place, and when saving one may replace what stands
 * there now. Most steps switch userInfo.user_id to play several users on one phone. The storage,
 * the user and the run mock are shared by the tests, so the order of steps matters and several
 * tests drop their drafts at the end. The confirmation is mocked, and its queued answers stand for
 * the user's no and yes.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { confirmOverwrite } from '@/common/confirmOverwrite'
import { writeStorage } from '@/platform/storage'
import {
  adoptDraftText,
  adoptOldCardDraft,
  droppingSaved,
  keepDraftText,
  openDraft,
  readDraftText,
  type Look,
} from './drafts'
import { userInfo } from './userInfo'

vi.mock('@/common/confirmOverwrite')

const place = ['todo', 'one']
const run = vi.fn<() => void>()

test('what was typed is there again for its user, until it is saved or stands there anyway', () => {
  userInfo.user_id = 'ada'
  openDraft(place, { title: 'Call', content: '' }).keep({ title: 'Call Lena', content: '' })
  userInfo.user_id = 'ben'
  expect(openDraft(place, { title: 'Call', content: '' }).isRestored).toBe(false)
  userInfo.user_id = 'ada'
  // The stored text has changed to "Soon" meanwhile. The draft still comes back with the texts it
  // was begun on, which is how a foreign change can be noticed.
  const again = openDraft(place, { title: 'Call', content: 'Soon' })
  expect(again).toMatchObject({
    isRestored: true,
    texts: { title: 'Call Lena', content: '' },
    begun: { title: 'Call', content: '' },
  })
  // Opening with the very text of the draft also removes it, as the next line shows with the old
  // text.
  expect(openDraft(place, { title: 'Call Lena', content: '' }).isRestored).toBe(false)
  expect(openDraft(place, { title: 'Call', content: '' }).isRestored).toBe(false)
  expect(readDraftText(place)).toBe('')
})

test('what was typed before signing in is there for whoever signs in, once', () => {
  const question = ['new question', '', '']
  userInfo.user_id = ''
  keepDraftText(question, 'Why?')
  // The order matters: ada comes first and takes the text over, so nothing is left for ben.
  for (const [user, text] of Object.entries({ ada: 'Why?', ben: '' })) {
    userInfo.user_id = user
    adoptDraftText(question)
    expect(readDraftText(question)).toBe(text)
  }
  userInfo.user_id = 'ada'
  keepDraftText(question, '')
})

test('what was typed into a card before an update is there for its user afterwards', () => {
  writeStorage('card_editor_draft', {
    place: '["ada","aud_1","summary"]',
    begun: 'Plan',
    text: 'Our plan',
  })
  const card = ['card', 'aud_1', 'summary']
  // ben comes first here: his visit must not use up the old draft, which names ada in its place.
  for (const [user, text] of Object.entries({ ben: 'Plan', ada: 'Our plan' })) {
    userInfo.user_id = user
    adoptOldCardDraft()
    expect(openDraft(card, { text: 'Plan' }).texts).toEqual({ text })
  }
  openDraft(card, { text: 'Plan' }).drop()
  // Adopting once more must not bring back what was dropped.
  adoptOldCardDraft()
  expect(openDraft(card, { text: 'Plan' }).isRestored).toBe(false)
})

test('a text that somebody else has changed since is replaced only when its user says so', async () => {
  openDraft(place, { text: 'Plan' }).keep({ text: 'Our plan' })
  // The text there is still the one the draft was begun on, so run is called at once and without a
  // question.
  openDraft(place, { text: 'Plan' }).whenSure(run)
  expect(run).toHaveBeenCalledOnce()

  vi.mocked(confirmOverwrite).mockResolvedValueOnce(false).mockResolvedValue(true)
  const draft = openDraft(place, { text: 'Their plan' })
  draft.whenSure(run)
  await vi.waitFor(() => expect(confirmOverwrite).toHaveBeenCalledExactlyOnceWith('Their plan'))
  expect(run).toHaveBeenCalledOnce()
  draft.whenSure(run)
  await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(2))
  // The yes given before still holds for "Their plan": run is called at once, and the questions
  // stay at two.
  draft.whenSure(run)
  expect(run).toHaveBeenCalledTimes(3)
  expect(confirmOverwrite).toHaveBeenCalledTimes(2)
  draft.drop()
  expect(openDraft(place, { text: 'Plan' }).isRestored).toBe(false)
})

test('what a colleague wrote while the editor was open is not replaced unasked', async () => {
  // The reset clears the calls and the lasting yes of the test before.
  vi.mocked(confirmOverwrite).mockReset().mockResolvedValueOnce(false).mockResolvedValue(true)
  const name = ['folder', 'fld_1']
  const look = vi.fn<Look<'text'>>(async () => undefined)
  // Queues one answer for the look and tells whether the save went through.
  const save = async (there: string | undefined) => {
    run.mockClear()
    look.mockResolvedValueOnce(there === undefined ? there : { text: there })
    await draft.whenSure(run)
    return run.mock.calls.length === 1
  }
  const draft = openDraft(name, { text: 'Plans' }, look)
  draft.keep({ text: 'Our plans ' })
  expect(await save('Their plans')).toBe(false)
  // Queued ahead of the one that save adds. The first look finds "Their plans", and after the yes
  // a second look finds "Their idea", which needs a question of its own.
  look.mockResolvedValueOnce({ text: 'Their plans' })
  expect(await save('Their idea')).toBe(true)
  const asked = vi.mocked(confirmOverwrite).mock.calls.flat()
  expect(asked).toEqual(['Their plans', 'Their plans', 'Their idea'])

  // What the user sent themselves has arrived, although no answer came; a silent service decides nothing.
  draft.keep({ text: 'Plans 2027' })
  // "Our plans" is what the user sent before, apart from the space at its end, so nobody is asked.
  expect(await save('Our plans')).toBe(true)
  expect(await save(undefined)).toBe(true)
  expect(confirmOverwrite).toHaveBeenCalledTimes(3)
  draft.drop()
})

test('a slow look holds nobody up, and what it finds after that is not shown', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  run.mockClear()
  const shown: string[] = []
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  const look: Look<'text'> = async (isAwaited) => {
    await answered
    if (isAwaited()) shown.push('Plans')
    return { text: 'Plans' }
  }
  const draft = openDraft(['folder', 'fld_2'], { text: 'Plans' }, look)
  draft.keep({ text: 'Our plans' })
  // Not awaited yet, since the look hangs until answer is called and the clock has to be moved
  // first.
  const saving = draft.whenSure(run)
  await vi.advanceTimersByTimeAsync(3000)
  expect(run).toHaveBeenCalledOnce()
  answer()
  await saving
  expect(shown).toEqual([])
  // The look is answered at once this time, while the save still waits for it, so its finding is
  // shown.
  await draft.whenSure(run)
  expect(shown).toEqual(['Plans'])
  draft.drop()
})

test('a text that was sent is no draft any more, though its page or its user has gone', () => {
  const comment = ['comment', 'aud_1']
  const done = vi.fn<(isSaved: boolean) => void>()
  userInfo.user_id = 'ada'
  keepDraftText(comment, 'Agreed')
  const answer = droppingSaved(comment, 'Agreed', done)
  userInfo.user_id = 'ben'
  answer(false)
  userInfo.user_id = 'ada'
  expect(readDraftText(comment)).toBe('Agreed')
  userInfo.user_id = 'ben'
  // ben is signed in when the answer comes, yet the draft of ada goes: the user is fixed when
  // droppingSaved is called.
  answer(true)
  userInfo.user_id = 'ada'
  expect(readDraftText(comment)).toBe('')
  expect(done.mock.calls).toEqual([[false], [true]])

  // Typed after sending, so it differs from the saved text and has to stay.
  keepDraftText(comment, 'Agreed, but later')
  droppingSaved(comment, 'Agreed', done)(true)
  expect(readDraftText(comment)).toBe('Agreed, but later')
})
