/*
 * Takes one invitation through two failed tries to accept it, which differ only in whether the
 * user had joined by then.
 */
import { expect, test, vi } from 'vitest'
import { userInfo } from '@/store/userInfo'
import { writeLoginToken } from '@/store/workspaceSession'
import type { ApiResponse } from '../request'
import { invitationAnswer } from './invitationAnswer'
import { joinTeam, previewTeamJoin, switchTeam } from './teamApi'
import { setInvitation } from './teamJoin'

vi.mock('./teamApi')
vi.mock('@/store/userStore', () => ({ getUserInfo: async () => ({ has_profile: false }) }))

const answer = (data: unknown, code = 200): ApiResponse => ({ code, message: '', data })

test('who has joined is told that only the way into the team is missing', async () => {
  writeLoginToken('login')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  // Has to carry the same token as the invitation below: otherwise the asker is not current, and
  // the failure counts as stale and leaves `state.error` empty.
  setInvitation('invitation', '')
  const { state, preview, accept } = invitationAnswer({ token: 'invitation', region: '' })
  vi.mocked(previewTeamJoin).mockResolvedValue(answer({ public_id: 't1', team_name: 'Team' }))
  await preview()

  // A 401 while signed in is reported as the step that failed, not as 'login'; nobody has joined
  // yet, so that is 'joinFailed'.
  vi.mocked(joinTeam).mockResolvedValueOnce(answer(null, 401))
  expect([await accept(), state.error]).toEqual([false, 'joinFailed'])
  const team = { public_id: 't1', name: 'Team', role: 'member' }
  vi.mocked(joinTeam).mockResolvedValueOnce(answer({ join_result: 'joined', team }))
  vi.mocked(switchTeam).mockResolvedValueOnce(answer(null, 401))
  expect([await accept(), state.error]).toEqual([false, 'switchFailed'])
})
