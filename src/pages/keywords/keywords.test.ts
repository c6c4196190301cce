/*
 * Checks in the browser that a save which doesn't end keeps nobody from editing another lexicon.
 * Two personal lexicons are made first, the page is opened on them, and the sending of a change is
 * replaced by one that hangs. Faked timeouts then carry the test past the waiting.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { sendLexiconChange, sendNewLexicon } from '@/common/hotWords/lexiconWrites'
import { setAppLocale } from '@/common/i18n'
import { getUserInfo } from '@/store/userStore'
import { storedUserToken, workspaceBoot } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import Keywords from './index.vue'

vi.mock('@/common/hotWords/lexiconWrites', { spy: true })

test('while one lexicon takes long to save, another one can be changed', async () => {
  setAppLocale('en-US')
  await signIn()
  await getUserInfo()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
  for (const title of ['Names', 'Plants']) {
    await sendNewLexicon({ title, words: 'Mei' }, [], 'personal')
  }
  await startPages([pageOf('/pages/keywords/index', Keywords, { isEntry: true })])
  async function edit(title: string) {
    await page.getByRole('button', { name: title }).click()
    await page.getByText('Edit', { exact: true }).click()
  }
  const field = page.getByRole('textbox').first()
  // This promise never settles, so the save of Names is still pending when Plants is opened.
  vi.mocked(sendLexiconChange).mockReturnValue(new Promise(() => {}))
  await edit('Names')
  await field.fill('People')
  // Faked before the click on Confirm, so that the timeouts started by the save run on the test's
  // clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await page.getByRole('button', { name: 'Confirm' }).click()
  await vi.advanceTimersByTimeAsync(8000)
  await page.getByText('Close').click()
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()

  // The real clock must be back by here.
  await edit('Plants')
  await expect.element(field).toHaveValue('Plants')
  await expect.element(field).not.toHaveAttribute('readonly')
})
