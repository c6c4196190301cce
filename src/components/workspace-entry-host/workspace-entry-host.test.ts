/*
 * Draws the host with the switcher replaced by an empty component that copies its props into one
 * shared object. The test compares that copy for a guest, then after a login and a change of
 * language, and at last with a nickname.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, nextTick } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { userInfo } from '@/store/userInfo'
import { resetUser } from '@/store/userStore'
import { resetTeamSession, teamSession } from '@/store/workspaceSession'
import { draw } from '@/testing/draw'
import WorkspaceEntryHost from './workspace-entry-host.vue'

/**
 * vi.mock is moved above the imports, so what its factory uses has to be hoisted too.
 */
const given = vi.hoisted(() => ({ current: {} }))

vi.mock('../workspace-spaces/workspace-spaces.vue', () => ({
  default: defineComponent({
    props: ['active', 'redirectUrl', 'personal', 'theme'],
    // Spreading reads all the props while rendering, so a change to one of them renders again and
    // refreshes the copy.
    setup: (props) => () => void (given.current = { ...props }),
  }),
}))

test('the switcher follows the user, the space and the language', async () => {
  onTestFinished(() => {
    resetUser()
    resetTeamSession()
  })
  setAppLocale('en-US')
  // A team alone doesn't bring its theme: without a login the personal one is expected.
  teamSession.teamId = 'team-1'
  draw(WorkspaceEntryHost, { active: true, redirectUrl: '/pages/search/index' })
  expect(given.current).toEqual({
    active: true,
    redirectUrl: '/pages/search/index',
    personal: {
      key: 'personal:guest',
      type: 'personal',
      name: 'Personal space',
      avatar: '/static/photo-1.jpg',
    },
    theme: resolveWorkspaceTheme('personal'),
  })

  Object.assign(userInfo, { isLogin: true, user_id: '7', avatar: 'avatars/7.png' })
  setAppLocale('ja-JP')
  await nextTick()
  expect(given.current).toMatchObject({
    personal: {
      key: 'personal:7',
      name: '個人スペース',
      avatar: expect.stringMatching(/[^/]\/avatars\/7\.png$/),
    },
    theme: resolveWorkspaceTheme('team'),
  })

  userInfo.nickname = 'Ada'
  await nextTick()
  expect(given.current).toMatchObject({ personal: { name: 'Ada' } })
})
