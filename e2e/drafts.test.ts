import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './app.ts'
import { signInByEmail } from './signIn.ts'

test('what somebody was writing is there again after the app has ended, until they cancel', async () => {
  const app = await startApp({ startsAgain: true })
  onTestFinished(app.stop)
  const page = await app.openPage()
  page.setDefaultTimeout(10_000)
  await page.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, page, 'lena@example.com')
  await page.getByRole('button', { name: /Product Design/ }).click()

  const title = page.getByRole('textbox', { name: 'Enter todo list...' })
  const startTodo = async () => {
    await page.getByRole('button', { name: 'To-dos', exact: true }).click()
    await page.getByRole('button', { name: 'New to-do' }).first().click()
  }
  await startTodo()
  await title.fill('Book the room')
  await page.reload()
  await startTodo()
  await expect.poll(() => title.inputValue()).toBe('Book the room')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await title.waitFor({ state: 'detached' })
  await startTodo()
  await expect.poll(() => title.inputValue()).toBe('')
})
