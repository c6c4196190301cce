/*
 * Runs `pickImages` in a real browser, from the click on the action sheet to the small copies in
 * the cache. The cases cover what is kept and what is refused, giving up at either step, and a
 * camera that doesn't open. The toast is spied on, so its calls can be checked even when it has
 * left the screen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { filesIn, readFile } from '@/platform/files/files'
import { openPermissions } from '@/platform/permissions'
import { holdFilePickers, pick } from '@/testing/filePicker'
import { userDecides } from '@/testing/userDecides'
import { setAppLocale } from '../i18n'
import { showAppToast } from '../toast'
import { pickImages } from './pickImage'

// The toast itself may be gone before a busy machine has told the test that it clicked.
vi.mock('../toast', { spy: true })
setAppLocale('en-US')

const cameraDenied = vi.fn<() => void>()

beforeEach(() => {
  vi.clearAllMocks()
  holdFilePickers()
})
// A sheet that is still closing would get in the way of the next test's clicks.
afterEach(async () => {
  vi.restoreAllMocks()
  await vi.waitUntil(() => !document.querySelector('[role=dialog]'))
})

test('pictures of the album come small and in order, drawings as pictures, and nothing that can’t be shown', async () => {
  // Not awaited yet: the pick can't end before the files are handed over below.
  const picked = pickFrom('Album')
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg"><circle r="9"/></svg>'
  await pick([
    await picture('wide.png', 2000),
    new File(['ftypheic'], 'photo.heic'),
    new File([drawing], 'drawing.svg'),
    new File([], 'empty.png'),
    await picture('narrow.png', 300),
  ])

  const paths = await picked
  const names = paths.map((path) => path.replace(/.*\//, ''))
  expect(names).toEqual(['wide.jpg', 'drawing.png', 'narrow.jpg'])
  // The drawing is enlarged to the full 1280, while the narrow photo keeps its 300.
  expect(await Promise.all(paths.map(widthOf))).toEqual([1280, 1280, 300])
  // Nothing else is left in the cache: the large originals and the refused files have been
  // deleted.
  expect(filesIn('/cache').toSorted()).toEqual(paths.toSorted())
  expect(vi.mocked(showAppToast).mock.lastCall?.[0].title).toContain('photo.heic, empty.png')
})

test.for(['Cancel', 'Album'])('giving up at %s picks nothing and says nothing', async (button) => {
  vi.restoreAllMocks()
  expect(await pickFrom(button)).toEqual([])
  expect(showAppToast).not.toHaveBeenCalled()
})

// The camera fails in the same way both times; only the permission decides between `cameraDenied`
// and the failure text, and never do both come.
test.each([
  { setting: 'denied', explanations: 1, failureTexts: 0 },
  { setting: 'granted', explanations: 0, failureTexts: 1 },
] as const)('a camera that is $setting and does not open', async (camera) => {
  const refusal = new DOMException('Permission denied', 'NotAllowedError')
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(refusal)
  await userDecides('camera', camera.setting)
  await openPermissions()

  expect(await pickFrom('Camera')).toEqual([])
  expect(cameraDenied).toHaveBeenCalledTimes(camera.explanations)
  expect(showAppToast).toHaveBeenCalledTimes(camera.failureTexts)
})

async function pickFrom(button: string) {
  const picked = pickImages({
    count: 9,
    cameraLabel: 'Camera',
    albumLabel: 'Album',
    failureText: 'No picture',
    cameraDenied,
  })
  // The sheet has to be clicked while the pick is still open, so `picked` is awaited only by the
  // return.
  await page.getByRole('button', { name: button }).click()
  return picked
}

async function picture(name: string, width: number) {
  // `convertToBlob` makes a PNG unless told otherwise, which fits the names used above.
  const canvas = new OffscreenCanvas(width, 100)
  const drawing = canvas.getContext('2d')
  drawing?.fillRect(0, 0, width, 100)
  return new File([await canvas.convertToBlob()], name)
}

async function widthOf(path = '') {
  const bitmap = await createImageBitmap(await readFile(path))
  return bitmap.width
}
