import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '@/common/request'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { signIn } from '@/testing/signIn'
import { useLexicons } from './useLexicons'

vi.mock('@/common/request', { spy: true })

beforeEach(async () => {
  await signIn()
  await getUserInfo()
})

test('the first lexicon is used by new recordings until another one is chosen', async () => {
  const { lexicons, state, load, add, makeDefault, change, remove } = useLexicons(false)
  await load()
  expect([state.value, lexicons.value]).toEqual(['ready', []])

  expect(await add({ title: 'Work', words: 'Voxiny,worklet' })).toBe(true)
  await expect.poll(() => lexicons.value).toMatchObject([{ title: 'Work', is_default: true }])
  expect(userInfo.default_hot_word_lexicon_id).toBe(lexicons.value[0]?.id)

  await add({ title: 'Garden', words: 'rhododendron' })
  await expect.poll(() => lexicons.value.length).toBe(2)
  const [work, garden] = lexicons.value
  if (!work || !garden) throw new Error('a lexicon is missing')
  await makeDefault(garden)
  expect(lexicons.value.map(({ title }) => title)).toEqual(['Garden', 'Work'])
  expect(userInfo.default_hot_word_lexicon_id).toBe(garden.id)

  await change(work.id, { title: 'Office', words: 'worklet' })
  await expect.poll(() => lexicons.value[1]).toMatchObject({ title: 'Office', word: 'worklet' })
  await remove(work)
  await expect.poll(() => lexicons.value.map(({ title }) => title)).toEqual(['Garden'])
})

test('lexicons that could not be loaded are not taken for none', async () => {
  const { state, load } = useLexicons(false)
  vi.mocked(apiRequest).mockResolvedValueOnce({ code: -1, message: 'no network', data: null })
  await load()
  expect(state.value).toBe('failed')
  await load()
  expect(state.value).toBe('ready')
})
