/*
 * Runs the page of received shares from end to end: one user shares two recordings with another,
 * who opens the page from a link, changes the selection and removes a share. The requests are not
 * mocked in this file. The order of the sign-ins matters, as each request is made for whoever
 * signed in last.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { openPage } from '@/platform/pages/pages'
import { loseAnswer } from '@/testing/loseAnswer'
import { addRecord } from '@/testing/addRecord'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { storedUserToken, workspaceBoot } from '@/store/workspaceSession'
import Received from './index.vue'

const post = async (url: string, data: object) =>
  (await apiRequest({ url, method: 'POST', data })).data

/**
 * Shares in the name of the user who is signed in, one after the other, so that "Second talk" is
 * the later of the two.
 */
async function shareTwo(user_id: string) {
  for (const filename of ['First talk', 'Second talk']) {
    await post('api/share/to-user', { audio_public_id: await addRecord(filename), user_id })
  }
}

test('what others shared can be chosen and removed, also when the answer is lost', async () => {
  setAppLocale('en-US')
  await signIn('13800000004')
  await getUserInfo()
  // Read before the next sign-in, while userInfo still describes the receiver.
  const friend = userInfo.user_id
  await signIn('13800000010')
  await shareTwo(friend)
  await signIn('13800000004')
  await getUserInfo()
  // Signing in has changed the stored token, so the workspace is marked ready for the receiver's
  // one.
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
  const answer = await apiRequest({ url: 'api/share/list', method: 'GET' })
  const { list } = answer.data as { list: { public_id: string }[] }

  await startPages([
    pageOf('/home', () => 'home', { isEntry: true }),
    pageOf('/pages/share/index', Received),
  ])
  // Names the first share of the list, "Second talk", which the page is then expected to have
  // ticked already.
  await openPage(`/pages/share/index?share_public_id=${list[0]?.public_id}&space_type=personal`)
  const card = (name: string) => page.getByRole('checkbox', { name })
  await expect.element(card('Second talk')).toBeChecked()
  await expect.element(card('First talk')).not.toBeChecked()
  await expect.element(page.getByText(/^Import · .*\dm · /).first()).toBeVisible()
  await card('First talk').click()
  await expect.element(page.getByText('Selected (2)')).toBeVisible()
  // Unticked again, so that only "First talk" is selected when the removal starts.
  await card('Second talk').click()

  // The removal gets no answer, yet its entry has to leave the page and the selection has to fall
  // to 0.
  loseAnswer('POST', 'api/share/list/batch-remove')
  // The exact name keeps "Confirm Remove" from matching as well.
  await page.getByRole('button', { name: 'Remove', exact: true }).click()
  await page.getByRole('button', { name: 'Confirm Remove' }).click()
  await expect.element(card('First talk')).not.toBeInTheDocument()
  await expect.element(card('Second talk')).not.toBeChecked()
  await expect.element(page.getByText('Selected (0)')).toBeVisible()
})
