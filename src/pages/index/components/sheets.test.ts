/*
 * Drives two panels through their `open` and `close`: the one that lists HTTP requests, and the
 * sheet with the link to the desktop app. Both report to the shared `onChange`, whose calls are
 * compared as a whole, so an opening or closing that is told twice fails the test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { beginHttpLogEntry, finishHttpLogEntry } from '@/common/httpLog/httpDebugLog'
import { setAppLocale } from '@/common/i18n'
import { personalWorkspaceTheme as theme } from '@/common/workspaceTheme'
import { drawDriven } from '@/testing/draw'
import { userInfo } from '@/store/userInfo'
import { writeLoginToken } from '@/store/workspaceSession'
import HttpDebugPanel from './http-debug-panel.vue'
import WorkspaceDesktopSheet from './workspace-desktop-sheet.vue'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const onChange = vi.fn<(isOpen: boolean) => void>()

beforeEach(() => {
  setAppLocale('en-US')
  onChange.mockClear()
})

test('a developer follows the requests while the panel is open', async () => {
  // The panel opens for this user type; the end of the test shows that another type keeps it shut.
  writeLoginToken('a login')
  userInfo.user_type = 'dev'
  const panel = drawDriven(HttpDebugPanel, { theme, onChange })
  panel.open()
  await expect.element(page.getByText('No requests yet')).toBeVisible()

  // The log entry is begun and finished by hand, so no request goes out. The row opened while
  // pending stays open, and shows the answer without another click.
  const id = beginHttpLogEntry('https://example.com/api/todos', 'GET')
  await button(/GET Pending/).click()
  finishHttpLogEntry(id, { statusCode: 200, data: { title: 'Call Lena' } })
  await expect.element(button(/GET HTTP 200/)).toBeVisible()
  await expect.element(page.getByText('Call Lena')).toBeVisible()
  await button('Clear').click()
  await expect.element(page.getByText('No requests yet')).toBeVisible()

  await button('Close').first().click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(onChange.mock.calls).toEqual([[true], [false]])
  // The count stays at two: an opening that is refused isn't reported.
  userInfo.user_type = 'normal'
  panel.open()
  expect(onChange).toHaveBeenCalledTimes(2)
})

test('the desktop sheet gives the link to take along, and names what has no picture', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const sheet = drawDriven(WorkspaceDesktopSheet, { theme, region: 'international', onChange })
  sheet.open()
  const picture = page.getByRole('img', { name: 'Zoom' })
  await expect.element(picture).toBeInTheDocument()
  // The failed load is faked, so the outcome doesn't depend on the image itself.
  picture.element().dispatchEvent(new Event('error'))
  await expect.element(picture).not.toBeInTheDocument()
  await expect.element(page.getByText('Zoom', { exact: true })).toBeVisible()

  await button('Copy link').click()
  // The link has a line of its own, and `[^/]` rules out a double slash before the path.
  expect(copied.mock.lastCall?.[0]).toMatch(/comes next:\nhttp.*[^/]\/download-app#download$/)
  sheet.close()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(onChange.mock.calls).toEqual([[true], [false]])
})
