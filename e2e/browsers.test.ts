import { describe, expect, onTestFinished, test } from 'vitest'
import { startApp } from './app.ts'
import { chromeOnAndroid } from './browsers/chromeOnAndroid.ts'
import { firefox } from './browsers/firefox.ts'
import { safariOnIphones } from './browsers/safariOnIphones.ts'
import { signInByEmail } from './signIn.ts'

const browsers = { chromeOnAndroid, safariOnIphones, firefox }

describe.each(Object.entries(browsers))('%s', (_, behaviour) => {
  test('a meeting is recorded, and plays afterwards', async () => {
    const app = await startApp({ behaviour, startsAgain: true, permissions: ['microphone'] })
    onTestFinished(() => app.stop())
    const page = await app.openPage()
    const button = (name: string) => page.getByRole('button', { name, exact: true })
    await button('Login').click()
    await signInByEmail(app, page, 'lena@example.com')
    await page.getByText('Lena Lin', { exact: true }).last().click()

    await button('Start recording').click()
    await page
      .getByText(/^00:0[3-9]$/)
      .filter({ visible: true })
      .first()
      .waitFor()
    await button('Done').click()
    await button('Complete recording').click()
    await button('OK').click()
    await page.getByText('Keep your recordings safe').waitFor()
    await button('OK').click()
    await page.getByText('Waiting').waitFor()
    await page.getByText('Waiting').waitFor({ state: 'detached' })
    await page.locator('.home .record-file-card').first().getByLabel('Play').click()
    await expect.poll(() => button('Pause').isVisible()).toBe(true)
  })
})
