/*
 * Sends requests to an echo server and compares what arrived there: method, path, token and body.
 */
import { expect, inject, test, vi } from 'vitest'
import { writeStorage } from '@/platform/storage'
import { arrivedIn } from '@/testing/oddAnswers'
import type { hostFor } from '../hosts'
import { fetchCurrentTeam, fetchTeams, requestTeamJoinLink, switchTeam } from './teamApi'

// Only `hostFor` is replaced; its address is why the expected paths begin with /echo/.
vi.mock(import('../hosts'), async (original) => ({
  ...(await original()),
  hostFor: vi.fn<typeof hostFor>(() => `${inject('oddServer')}/echo/`),
}))

test('each request carries the token of the space that it asks about', async () => {
  // Differs from 'given', so a request that took the stored login instead of its argument would
  // fail.
  writeStorage('token', 'login')
  const requests = {
    'GET /echo/api/team': fetchCurrentTeam('given'),
    'GET /echo/api/teams?page=2&page_size=100': fetchTeams('given', 2),
    'POST /echo/api/teams/a%2Fb/switch': switchTeam('given', 'a/b'),
    'POST /echo/api/team/join-link': requestTeamJoinLink('given', false),
  }
  for (const [line, answer] of Object.entries(requests)) {
    const { method, url, header, body } = arrivedIn(await answer)
    expect([`${method} ${url}`, header.authorization, body]).toEqual([line, 'Bearer given', ''])
  }
  // Without `regenerate` the data is null, hence the empty body above.
  const { body } = arrivedIn(await requestTeamJoinLink('given', true))
  expect(body).toBe('{"regenerate":true}')
})
