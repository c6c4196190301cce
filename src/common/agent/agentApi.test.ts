/*
 * Checks when AgentApi answers by itself instead of asking the service: for an owner whose space
 * was left, and for ids that are no recording's.
 */
import { expect, test } from 'vitest'
import { chooseFirstSpace, createTeam, selectSpace } from '@/common/team/teamSpaces'
import { readAgentOwner } from '@/store/agent/agentOwner'
import { getUserInfo } from '@/store/userStore'
import { replaceTeamToken } from '@/store/workspaceSession'
import { signIn } from '@/testing/signIn'
import { AgentApi } from './agentApi'

// A new token leaves the owner's key as it was, so the request still goes out. Leaving the team
// changes the key, and the 401 expected then is the one that authorisedAgentRequest makes itself.
test("a team's chat outlives its token, and asks nothing once the team is left", async () => {
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
  const { id } = await createTeam('Chats', '')
  await selectSpace(id)
  const owner = readAgentOwner()
  replaceTeamToken('ended', '')
  expect(readAgentOwner().key).toBe(owner.key)
  expect(await AgentApi.audio(owner, 1)).toMatchObject({ code: 200 })

  await selectSpace('')
  const refusal = { code: 401, message: '', data: null }
  expect(await AgentApi.audio(owner, 1)).toEqual(refusal)
  expect(readAgentOwner().key).not.toBe(owner.key)
})

// The id is looked at before the owner, so this needs no sign-in.
test('nothing is asked about what is no recording', async () => {
  const owner = readAgentOwner()
  const missing = { code: 422, message: 'Missing audio public ID' }
  expect(await AgentApi.audioDetail(owner, 'aud_')).toMatchObject(missing)
  expect(await AgentApi.singleAudio(owner, 'x')).toMatchObject(missing)
  const context = { kind: 'audio' as const, audioPublicId: '', title: '' }
  expect(await AgentApi.conversations(owner, context, 1)).toMatchObject(missing)
})
