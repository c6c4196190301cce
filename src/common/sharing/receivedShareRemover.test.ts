/*
 * Runs the remover against a small fake service that refuses a whole batch with 404 as soon as one
 * of its ids is no longer held. Then the service fails in two ways, to see that remove gives false
 * and says why.
 */
import { expect, test, vi } from 'vitest'
import { setAppLocale } from '../i18n'
import { apiRequest } from '../request'
import { createReceivedShareRemover } from './receivedShareRemover'

// The real functions stay in place until a test sets an implementation.
vi.mock('../request', { spy: true })

const answer = (code: number, data: unknown = null) => ({ code, message: '', data })

setAppLocale('en-US')

test('of several shares, those that are gone already keep no other from being removed', async () => {
  let held = ['shr_2', 'shr_3']
  vi.mocked(apiRequest).mockImplementation(async ({ method, data }) => {
    if (method === 'GET') {
      const list = (data as { page: number }).page === 1 ? held : []
      return answer(200, { list: list.map((public_id) => ({ public_id })) })
    }
    const { public_ids } = data as { public_ids: string[] }
    if (!public_ids.every((id) => held.includes(id))) return answer(404)
    held = held.filter((id) => !public_ids.includes(id))
    return answer(200)
  })
  const changed = vi.fn<(ids: string[]) => void>()
  const notify = vi.fn<(text: string) => void>()
  const remover = createReceivedShareRemover({
    identity: () => 1,
    loggedIn: () => true,
    online: () => true,
    notify,
    changed,
  })
  // Each batch with shr_1 gets 404, so shr_2 can leave held only by a request without it. changed
  // still hears of both.
  expect(await remover.remove(['shr_1', 'shr_2'])).toBe(true)
  expect(changed).toHaveBeenCalledWith(['shr_1', 'shr_2'])
  expect(held).toEqual(['shr_3'])

  vi.mocked(apiRequest).mockResolvedValue(answer(-1))
  expect(await remover.remove(['shr_3'])).toBe(false)
  expect(notify).toHaveBeenCalledWith(expect.stringContaining('No answer came'))
  vi.mocked(apiRequest).mockResolvedValue(answer(400))
  expect(await remover.remove(['shr_3'])).toBe(false)
  expect(notify).toHaveBeenCalledWith('Could not remove. Try again.')
})
