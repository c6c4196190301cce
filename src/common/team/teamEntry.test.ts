/*
 * Checks how an ended team token is replaced, and which token a request gets when the space
 * changes. One team is made for the whole file and selected again before each test; most tests
 * then put 'ended' in place of its token to force a renewal.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { watch } from 'vue'
import { spaceIdentity } from '@/store/spaceIdentity'
import { getUserInfo } from '@/store/userStore'
import {
  effectiveAuthToken,
  newestToken,
  replaceTeamToken,
  teamSession,
} from '@/store/workspaceSession'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { apiRequest } from '../request'
import { fetchCurrentTeam } from './teamApi'
import { chooseFirstSpace, createTeam, selectSpace } from './teamSpaces'

let teamId = ''

beforeAll(async () => {
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
  teamId = (await createTeam('Renewals', '')).id
})

beforeEach(() => selectSpace(teamId))

test('an ended token is renewed once for all who ask, also for work that began with it', async () => {
  const { revision, token: first } = teamSession
  replaceTeamToken('ended', '')
  const answers = await Promise.all([
    apiRequest({ url: 'api/folders', method: 'GET', data: { page: 1 } }),
    apiRequest({ url: 'api/audio-list', method: 'GET', data: { page: 1 } }),
    fetchCurrentTeam('ended'),
    fetchCurrentTeam(first),
  ])
  expect(answers.map(({ code }) => code)).toEqual([200, 200, 200, 200])
  // Entering a team raises the revision, while a renewal only replaces the token: nobody is told
  // of another space.
  expect(teamSession.revision).toBe(revision)
  expect([newestToken(first), newestToken('ended')]).toEqual([teamSession.token, teamSession.token])
})

test('a network that fails while a token is renewed has signed nobody out', async () => {
  replaceTeamToken('ended', '')
  const ask = () => apiRequest({ url: 'api/folders', method: 'GET', data: { page: 1 } })
  // This is the request that a renewal makes. Without its answer `reopenTeam` gives null, not
  // false, so the team doesn't count as refused and the next request can renew.
  loseAnswer('POST', `api/teams/${teamId}/switch`)
  expect(await ask()).toMatchObject({ code: 400 })
  expect(await ask()).toMatchObject({ code: 200 })
})

test('work in a team never gets the token of another space', async () => {
  const { token } = teamSession
  replaceTeamToken('ended', '')
  await selectSpace('')
  // With no team selected nothing is renewed: the first token leads to 'ended' and no further.
  expect(newestToken(token)).toBe('ended')
  expect(await fetchCurrentTeam(token)).toMatchObject({ code: 401 })
})

test('whoever follows the space finds the token of the new team, not that of the last one', async () => {
  const tokens: string[] = []
  // A sync watcher runs within the assignment of `teamId`, so it would catch a token that is set
  // only afterwards.
  const stop = watch(spaceIdentity, () => tokens.push(effectiveAuthToken()), { flush: 'sync' })
  await createTeam('Choir', '')
  stop()
  expect(tokens).toEqual([teamSession.token])
})
