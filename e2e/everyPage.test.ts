import { expect, test } from 'vitest'
import { isLeft, page, run, settledAt, state } from './pageStack.ts'

test('every page of the table opens, and a press closes it', async () => {
  const errors: Error[] = []
  page.on('pageerror', (error) => errors.push(error))
  const paths = await page.evaluate<string[]>(
    `import('/src/config/routes.ts').then(({ routes }) => routes.map(({ path }) => path))`,
  )
  // Without an invitation, this page leaves by itself.
  const queries: Record<string, string> = { '/pages/team/join': '?token=unknown' }
  for (const path of paths) {
    await run(`openPage('${path}${queries[path] ?? ''}')`)
    // A browser that is still on its way to the page's entry may miss the press.
    await expect.poll(state).toEqual(settledAt(`index ${path.split('/')[2]}`))
    // The questionnaire asks whether the answers may go.
    const asks = path === '/pages/profile/profile'
    expect([path, await isLeft({ asks })]).toEqual([path, true])
  }
  expect(errors).toEqual([])
})
