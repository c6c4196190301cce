/*
 * Runs the real home page in a stack of pages, and checks where a back press leads, which tab is
 * shown on return, and how a failed recording is sent again. The start conditions are settled once
 * for all tests; before each one, the user is reset and the stack restarted at the home page.
 * Buttons are found by their Chinese labels, so the locale set at the start matters.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { notificationPermissionState } from '@/common/notificationPermission'
import { onboardingChecked } from '@/common/start/onboardingGate'
import { grantPrivacy } from '@/common/start/privacyGate'
import { pendingHomeReset } from '@/common/team/homeReset'
import { captureWorkspaceContext, workspaceScopeKey } from '@/common/team/workspaceContext'
import { openPage, openPages, restartAt } from '@/platform/pages/pages'
import { pressBack } from '@/platform/pages/pressBack'
import { checkLocalUpload, createLocalRecord } from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import { getUserInfo, resetUser } from '@/store/userStore'
import { beginWorkspaceBoot, workspaceBoot } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import IndexPage from './index.vue'

const home = '/pages/index/index'

beforeAll(async () => {
  setAppLocale('zh-CN')
  grantPrivacy()
  onboardingChecked.value = true
  // On a busy machine, the browser's own refusal looks like the user's, and is explained in a dialog.
  notificationPermissionState.value = 'done'
  await startPages([
    pageOf(home, IndexPage, { isEntry: true, isQuit: true }),
    pageOf('/pages/language/index', () => 'languages'),
    pageOf('/pages/detail/index', () => 'details'),
  ])
})

beforeEach(async () => {
  // Comes before the restart, so that the page doesn't start with the user of the test before.
  resetUser()
  await restartAt(home)
})

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * Gives undefined while no tab is marked as current, which is why the tests poll it.
 */
const currentTab = () => document.querySelector('[aria-current="page"] .label')?.textContent

test('a back press closes what lies over the page, then leads to the records', async () => {
  await button('我的').click()
  await expect.poll(currentTab).toBe('我的')
  pressBack()
  await expect.poll(currentTab).toBe('首页')
  await button('添加内容').click()
  const entry = page.getByRole('menuitem', { name: '网络总结' })
  await expect.element(entry).toBeVisible()
  // The menu takes this press for itself, where the one before, with nothing open, changed the
  // tab.
  pressBack()
  await expect.element(entry).not.toBeInTheDocument()
})

test('a tab that was left is there again as it was, and a link opens the one that it names', async () => {
  // In a link, `home` names the tab "我的", not the records.
  await restartAt(`${home}?type=home`)
  await expect.poll(currentTab).toBe('我的')
  await button('选择语言').click()
  // A press before the second page is on the stack would reach the home page instead.
  await vi.waitUntil(() => openPages().length === 2)
  pressBack()
  await expect.poll(currentTab).toBe('我的')

  // A reset that waits for this very user makes the return lead to the records, where the return
  // above kept the tab. It counts once, and is cleared when used.
  userInfo.user_id = pendingHomeReset.value = 'u1'
  await openPage('/pages/language/index')
  pressBack()
  await expect.poll(currentTab).toBe('首页')
  expect(pendingHomeReset.value).toBe('')
})

test('a recording that the service never heard of is sent again by a tap on its card', async () => {
  await signIn()
  await getUserInfo()
  // The workspace is declared ready by hand, and before the record is created, whose scope is
  // taken from the workspace of that moment.
  beginWorkspaceBoot(userInfo.user_id)
  workspaceBoot.status = 'ready'
  const record = await createLocalRecord({
    name: 'Talk',
    status: 'create_pending',
    creation_scope: workspaceScopeKey(captureWorkspaceContext()),
    file_path_oss_key: 'app/original/lost.wav',
  })
  // That of the sign-in may have been too early.
  checkLocalUpload('check')
  // The emptied key is the sign that the tap led to a new attempt.
  await button('处理失败').click()
  // The service answers that it lacks the file.
  await expect.poll(() => record.file_path_oss_key).toBe('')
})
