/*
 * Sends requests to a server whose answers tell what reached it, and compares the URLs as they
 * arrived there.
 */
import { expect, inject, test, vi } from 'vitest'
import { arrivedIn } from '@/testing/oddAnswers'
import { fetchAudioList, fetchSharedTranscriptPage, fetchTranscriptPage } from './recordApi'

vi.mock(import('../hosts'), async (original) => ({
  ...(await original()),
  hostFor: () => `${inject('oddServer')}/`,
}))

test('lists and transcripts are asked for page by page', async () => {
  const list = await fetchAudioList({ page: 1, page_size: 20, is_collect: true, filename: 'a&b' })
  expect(arrivedIn(list).url).toBe(
    '/api/audio-list?page=1&page_size=20&is_collect=true&filename=a%26b',
  )
  const page = await fetchTranscriptPage('r1', 20, 10, 'ja')
  expect(arrivedIn(page).url).toBe('/api/transcript/r1?offset=20&limit=10&translation_language=ja')
})

test('no id leads to another path', async () => {
  // Dots are escaped twice, because URL parsing still takes `%2E%2E` for `..` and would climb out
  // of the path. A lone surrogate has no UTF-8 form, so it becomes U+FFFD, `%EF%BF%BD`.
  for (const [id, step] of [
    ['a/b?c', 'a%2Fb%3Fc'],
    ['..', '%252E%252E'],
    ['.', '%252E'],
    ['\ud83c', '%EF%BF%BD'],
  ] as const) {
    const { url } = arrivedIn(await fetchSharedTranscriptPage(id, 0, 10, ''))
    expect(url).toBe(`/api/share/transcript/${step}?offset=0&limit=10&translation_language=`)
  }
})
