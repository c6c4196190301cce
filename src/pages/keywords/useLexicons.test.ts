/*
 * Runs `useLexicons` against the test service: first and default lexicons, answers that get lost,
 * changes by somebody else, and a failed load. Toasts and the question about overwriting are spied
 * on, so they do their usual work unless a test sets their answer. Writes return before the list
 * has been loaded again, which is why most checks of the list poll. `loaded` gives a test its own
 * instance, while the lexicons on the service and `userInfo` are shared.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { confirmOverwrite } from '@/common/confirmOverwrite'
import { deleteLexicon, updateLexicon } from '@/common/hotWords/hotWordsApi'
import { setAppLocale } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { storedUserToken, workspaceBoot } from '@/store/workspaceSession'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { useLexicons } from './useLexicons'

vi.mock('@/common/confirmOverwrite', { spy: true })
vi.mock('@/common/toast', { spy: true })

beforeEach(async () => {
  setAppLocale('en-US')
  await signIn()
  await getUserInfo()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
})

/**
 * Passes false, so no recording is involved and `inUseId` stays 0. `named` looks into the list as
 * it is at the call, so a copy taken earlier keeps the old text.
 */
async function loaded() {
  const used = useLexicons(false)
  await used.load()
  const named = (title: string) => {
    const found = used.lexicons.value.find((lexicon) => lexicon.title === title)
    if (!found) throw new Error(`there is no lexicon ${title}`)
    return found
  }
  return { ...used, named, titles: () => used.lexicons.value.map(({ title }) => title) }
}

test('the first lexicon is used by new recordings until another one is chosen', async () => {
  const { content, lexicons, add, makeDefault, change, remove, named, titles } = await loaded()
  expect([content.ready, content.error, titles()]).toEqual([true, '', []])

  // The list is empty here, so `add` also makes Work the default before it returns; the list
  // itself follows with the reload.
  expect(await add({ title: 'Work', words: 'Voxiny,worklet' })).toBe(true)
  await expect.poll(() => lexicons.value).toMatchObject([{ title: 'Work', is_default: true }])
  expect(userInfo.default_hot_word_lexicon_id).toBe(named('Work').id)

  await add({ title: 'Garden', words: 'rhododendron' })
  await expect.poll(titles).toEqual(['Work', 'Garden'])
  await makeDefault(named('Garden'))
  // No polling: `makeDefault` changes the list itself, and the default one moves to the front.
  expect(titles()).toEqual(['Garden', 'Work'])
  expect(userInfo.default_hot_word_lexicon_id).toBe(named('Garden').id)

  await change(named('Work'), { title: 'Office', words: 'worklet' })
  await expect.poll(() => lexicons.value[1]).toMatchObject({ title: 'Office', word: 'worklet' })
  await remove(named('Office'))
  await expect.poll(titles).toEqual(['Garden'])
})

test('whatever is written without an answer is there once, or gone', async () => {
  const { add, change, remove, named, titles } = await loaded()
  // Toasts of the test before would otherwise be counted in the list at the end.
  vi.mocked(showAppToast).mockClear()
  const text = { title: 'Lost', words: 'one' }
  // The lexicon may have been stored although no answer came. `add` must find that out: telling of
  // a failure or sending twice would break the check for exactly one Lost.
  loseAnswer('POST', 'api/hot-words')
  expect(await add(text)).toBe(true)
  await expect.poll(() => titles().filter((title) => title === 'Lost')).toHaveLength(1)

  loseAnswer('PUT', `api/hot-words/${named('Lost').id}`)
  expect(await change(named('Lost'), { title: 'Found', words: 'one' })).toBe(true)
  await expect.poll(titles).toContain('Found')

  const found = named('Found')
  loseAnswer('DELETE', `api/hot-words/${found.id}`)
  await remove(found)
  expect(titles()).not.toContain('Found')
  // Removing what is already gone counts as done, hence the second "Deleted" below.
  await remove(found)
  expect(vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)).toEqual([
    'Added',
    'Saved',
    'Deleted',
    'Deleted',
  ])
})

test('what a colleague wrote meanwhile goes only when the user says so', async () => {
  const { add, change, named, titles } = await loaded()
  await add({ title: 'Names', words: 'Mei' })
  await expect.poll(titles).toContain('Names')
  const begun = named('Names')
  const words = () => named('Names').word
  // Writes past `useLexicons`, so the list under test doesn't learn of it until it loads again.
  const colleague = (text: string) =>
    updateLexicon(begun.id, { title: 'Names', words: text }, 'personal')

  await colleague('Mei,Ben')
  // The first question is answered with no, the second with yes.
  vi.mocked(confirmOverwrite).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  // Even a change that was turned down is followed by a reload, which brings the colleague's words
  // into the list.
  expect(await change(begun, { title: 'Names', words: 'Mei,Eve' })).toBe(false)
  await expect.poll(words).toBe('Mei,Ben')
  expect(await change(begun, { title: 'Names', words: 'Mei,Eve' })).toBe(true)
  await expect.poll(words).toBe('Mei,Eve')
  // Both questions show the colleague's words, because `begun` still holds "Mei" from before that
  // write.
  expect(vi.mocked(confirmOverwrite).mock.calls).toEqual([['Mei,Ben'], ['Mei,Ben']])

  // Only the title is the user's: the words stay as they are by now.
  await colleague('Mei,Eve,Ada')
  // The list still says "Mei,Eve", the same words as are sent, so they don't count as changed and
  // Ada survives.
  expect(await change(named('Names'), { title: 'People', words: 'Mei,Eve' })).toBe(true)
  await expect.poll(() => named('People').word).toBe('Mei,Eve,Ada')
  // The list still shows People, so the change is sent and finds nothing. That gives false, a
  // toast and a reload.
  await deleteLexicon(begun.id, 'personal')
  expect(await change(named('People'), { title: 'Others', words: 'Eve' })).toBe(false)
  const title = 'This word library has been deleted'
  expect(showAppToast).toHaveBeenLastCalledWith({ title })
  await expect.poll(titles).not.toContain('People')
})

test('lexicons that could not be loaded are not taken for none', async () => {
  loseAnswer('GET', 'api/hot-words')
  const { content, load } = await loaded()
  expect([content.ready, content.error]).toEqual([true, 'failed'])
  // `ready` must turn false as soon as the load begins, before anything is awaited.
  const loading = load()
  expect(content.ready).toBe(false)
  await loading
  expect([content.ready, content.error]).toEqual([true, ''])
})
