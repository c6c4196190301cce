import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openFiles, writeFile } from './files/files'
import { shareFile } from './shareSheet'

await openFiles()

test.for([
  { browser: 'Chrome saves', vendor: 'Google Inc.', isTaken: false },
  { browser: 'Safari shares, by another tap,', vendor: 'Apple Computer, Inc.', isTaken: true },
])('$browser a Word file that took long', async ({ vendor, isTaken }) => {
  onTestFinished(() => void vi.restoreAllMocks())
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue(vendor)
  let isTapped = false
  document.addEventListener('click', () => (isTapped = true), { capture: true, once: true })
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockImplementation(() => isTapped)
  const saved = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  const share = vi.fn<() => Promise<void>>(async () => {
    if (!isTapped) throw new DOMException('no tap', 'NotAllowedError')
  })
  Object.assign(navigator, { canShare: () => true, share })
  onTestFinished(() => {
    for (const own of ['canShare', 'share']) Reflect.deleteProperty(navigator, own)
  })
  await writeFile('/cache/Plans.docx', 'plans')

  const end = shareFile('/cache/Plans.docx')
  if (isTaken) await page.getByRole('button', { name: 'Continue' }).click()
  expect(await end).toBe('shared')
  expect(saved).toHaveBeenCalledTimes(isTaken ? 0 : 1)
})
