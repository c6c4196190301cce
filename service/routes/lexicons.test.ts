/*
 * Runs lexicon requests through a real service and a signed-in phone: adding, changing, choosing
 * the default, preparing for speech recognition and deleting. All tests share one service, so each
 * signs in with its own number and finds no lexicons left by another. The first test depends on
 * its order, as later steps use the ids and the default set earlier.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
})
afterAll(() => service.stop())

const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

/**
 * Gives the new lexicon's id, or the code of the refusal when there is no data, so one number
 * tells both outcomes.
 */
const add = async (title: string, words: string) => {
  const { code, data } = await call('POST', 'api/hot-words', { title, words })
  return data ? (data.item as { id: number }).id : code
}

test('people keep lexicons, and every recording begins with the default one', async () => {
  await service.phone.signIn()
  const [names, tools] = [await add('Names', 'Lena, Leon'), await add('Tools', '扳手')]
  // Both are made the default in turn, so the list below also proves that the second choice takes
  // the flag from the first.
  await call('PUT', `api/hot-words/${names}/default`)
  await call('PUT', `api/hot-words/${tools}/default`)
  await call('PUT', `api/hot-words/${names}`, { title: 'People', word: 'Lena,Yuki' })
  expect((await call('GET', 'api/hot-words?page=1&page_size=100')).data.list).toEqual([
    { id: names, title: 'People', word: 'Lena,Yuki', is_default: 0 },
    { id: tools, title: 'Tools', word: '扳手', is_default: 1 },
  ])
  expect(await call('GET', 'api/userinfo')).toMatchObject({
    data: { default_hot_word_lexicon_id: tools },
  })
  expect((await call('DELETE', `api/hot-words/${tools}`)).code).toBe(400)
  expect((await call('DELETE', `api/hot-words/${names}`)).code).toBe(200)

  const prepare = () => call('POST', 'api/hot-words/asr-vocabulary', { lexicon_id: tools })
  const { data } = await prepare()
  // Unchanged words lead to the same vocabulary id, and only the second answer says that it was
  // known.
  expect(await prepare()).toMatchObject({ data: { ...data, cached: true } })
  const id = String(data.vocabulary_id)
  expect((await call('DELETE', `api/hot-words/asr-vocabulary/${id}`)).code).toBe(200)

  await service.phone.signIn('13900000000')
  expect((await call('DELETE', `api/hot-words/${tools}`)).code).toBe(404)
  expect(await prepare()).toMatchObject({ code: 404 })
})

test.each([
  ['twenty letters', 'abcdefghijklmnopqrst', true],
  ['more letters', 'abcdefghijklmnopqrstu', false],
  ['ten Chinese characters', '一二三四五六七八九十', true],
  ['more Chinese characters', '一二三四五六七八九十百', false],
  ['as many words as a person may have', Array(100).fill('a').join(), true],
  ['more words', Array(101).fill('a').join(), false],
  ['no words', ' , ', false],
])('a lexicon with %s', async (_, words, isAccepted) => {
  // The rows share this person, and three of them add a lexicon. That stays below the limit of
  // ten, which would also answer 400.
  await service.phone.signIn('13700000000')
  expect((await add('Words', words)) !== 400).toBe(isAccepted)
})

test('a space has up to ten lexicons', async () => {
  await service.phone.signIn('13600000000')
  // Ids lie above 1000, so a refusal code such as 400 can't pass for one.
  for (let count = 0; count < 10; count++) expect(await add('Words', 'a')).toBeGreaterThan(1000)
  expect(await add('Words', 'a')).toBe(400)
})
