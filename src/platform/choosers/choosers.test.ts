/*
 * Drives the choosers in a real browser, from the tap that opens a picker to the copies under
 * /cache and the failure codes. A test usually starts the choice without awaiting it, hands files
 * to the picker or presses a button, and only then awaits the answer, which can't settle earlier.
 * All tests share one document and one set of files, so spies and dialogs are cleared between
 * them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { holdFilePickers, openFilePicker, pick } from '@/testing/filePicker'
import { doubleTap, middleOf } from '@/testing/touch'
import { unreadableFile } from '@/testing/unreadableFile'
import { filesIn, openFiles, readFile } from '../files/files'
import { sleep } from '../sleep'
import { showToast } from '../surfaces/toast'
import { chooseFiles, choosePictures, chooseSome, type Choice } from './choosers'

// With `spy`, the real toast still appears; its calls are merely recorded.
vi.mock('../surfaces/toast', { spy: true })

await openFiles()

beforeEach(holdFilePickers)
afterEach(async () => {
  vi.restoreAllMocks()
  // A dialog left over from one test could cover the button that the next one taps.
  await vi.waitUntil(() => !document.querySelector('[role=dialog]'))
})

test('files are kept under their names, none in the place of another', async () => {
  const names = ['talk.m4a', 'talk.m4a', '..', '../../../user/talk.m4a', '会议 100%?.wav']
  const choice = afterTap(() => chooseFiles(9))
  await pick(names.map((name, index) => new File([String(index)], name)))

  const { files, failure } = await choice
  expect(failure).toBeUndefined()
  // Each file holds one digit, so each size is 1. The names come back untouched, even "..": only
  // the paths have to differ from them.
  expect(files.map(({ name, size }) => [name, size])).toEqual(names.map((name) => [name, 1]))
  const paths = files.map(({ path }) => path)
  // Compares with everything in /cache, so no earlier test may leave files there. Two files on one
  // path, or one that climbed out of the folder, would break the match.
  expect(filesIn('/cache').toSorted()).toEqual(paths.toSorted())
  expect(paths[4]).toMatch(/\/会议 100%\?\.wav$/)
  const contents = paths.map(async (path) => (await readFile(path)).text())
  expect(await Promise.all(contents)).toEqual(['0', '1', '2', '3', '4'])
})

test('no more pictures are taken than wanted, and the user learns of it', async () => {
  const choice = afterTap(() => choosePictures(2, 'album'))
  await pick([new File(['a'], 'a.png'), new File(['b'], 'b.png'), new File(['c'], 'c.png')])
  expect((await choice).files.map(({ name }) => name)).toEqual(['a.png', 'b.png'])
  // 2 is the count asked for, not the 3 that were picked. The text is the English one of the four.
  expect(showToast).toHaveBeenCalledWith({
    title: expect.stringContaining('The first 2 were taken'),
  })
})

test('a file that can’t be read keeps no other from coming, and nobody copies what isn’t wanted', async () => {
  const gone = await unreadableFile('gone.mp3')
  const before = filesIn('/cache').length
  // The slice drops d.mp3. It is empty and would be refused if anyone tried to keep it, so its
  // absence from `refused` shows that it was never touched.
  const choice = afterTap(() => chooseSome('all', (picked) => picked.slice(0, 3)))
  await pick([new File(['a'], 'a.mp3'), gone, new File(['c'], 'c.mp3'), new File([], 'd.mp3')])
  const { files, refused } = await choice
  expect(files.map(({ name }) => name)).toEqual(['a.mp3', 'c.mp3'])
  expect(refused).toEqual(['gone.mp3'])
  // Of the three selected files, a.mp3 and c.mp3 add a copy each; gone.mp3 leaves nothing behind.
  expect(filesIn('/cache')).toHaveLength(before + 2)
})

test('a picker that the user closes is cancelled', async () => {
  vi.restoreAllMocks()
  expect(await afterTap(() => chooseFiles(3))).toMatchObject(cancelled)
})

test('a picker that closed without a word is cancelled at the next touch', async () => {
  const choice = afterTap(() => chooseFiles(3))
  await openFilePicker()
  // The event doesn't bubble, but the picker listens on the document in the capture phase and gets
  // it all the same. The answer comes a second later, if the page has the focus by then.
  document.body.dispatchEvent(new PointerEvent('pointerdown'))
  expect(await choice).toMatchObject(cancelled)
})

test('a double tap opens one picker, and its second half gives up nothing', async () => {
  // Without focus, the page looks covered by a picker, so the second tap isn't taken as a sign
  // that it closed.
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  const choices: Promise<Choice>[] = []
  const button = chooseButton(() => choices.push(chooseFiles(3)))
  await doubleTap(middleOf(button))
  button.remove()
  // Outlasts the 1000 ms after which a touch on the page may give up the picker.
  await sleep(1200)
  await pick([new File(['a'], 'a.pdf')])
  // The array must have exactly one entry: the second tap may not even reach the button's
  // listener.
  expect(await Promise.all(choices)).toMatchObject([{ files: [{ name: 'a.pdf' }] }])
})

test('when the last tap is too long ago, the user taps once more', async () => {
  vi.spyOn(UserActivation.prototype, 'isActive', 'get').mockReturnValue(false)
  const choice = chooseFiles(3)
  await page.getByRole('button', { name: 'Continue' }).click()
  await pick([new File(['a'], 'a.pdf')])
  expect((await choice).files).toHaveLength(1)
})

test('a computer takes pictures with its own camera', async () => {
  // Asks for three, but the camera gives one picture at a time, whatever the count.
  const choice = choosePictures(3, 'camera')
  await page.getByRole('button', { name: 'Take photo' }).click()
  await page.getByRole('button', { name: 'Use photo' }).click()
  const [picture] = (await choice).files
  expect(picture?.path).toMatch(/\.jpg$/)
  const { width, height } = await createImageBitmap(await readFile(picture?.path ?? ''))
  expect(width * height).toBeGreaterThan(0)
})

test('a refused camera is told apart from a closed one', async () => {
  const refusal = new DOMException('Permission denied', 'NotAllowedError')
  // Refuses once only, so the second choice below gets the real camera.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(refusal)
  expect(await choosePictures(1, 'camera')).toMatchObject({ failure: { errCode: 1101005 } })

  const choice = choosePictures(1, 'camera')
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(await choice).toMatchObject(cancelled)
})

test('a camera that is pulled out closes its viewfinder', async () => {
  // Passes the call on to the real camera; the spy is there to get hold of the stream.
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia')
  const choice = choosePictures(1, 'camera')
  const shutter = page.getByRole('button', { name: 'Take photo' })
  await expect.element(shutter).toBeEnabled()
  const stream = await opened.mock.results[0]?.value
  // Sending the event doesn't stop the track itself.
  stream.getTracks()[0].dispatchEvent(new Event('ended'))
  expect(await choice).toMatchObject({ files: [], failure: { errCode: -1 } })
  await expect.element(shutter).not.toBeInTheDocument()
  // So the stream can only have ended because `lookThroughCamera` stopped its tracks on the way
  // out.
  expect(stream.active).toBe(false)
})

/**
 * May stand below the tests, since their bodies run only after the whole module has.
 */
const cancelled = { files: [], failure: { errCode: 1101001 } }

/** Browsers open a picker only after a real tap. */
async function afterTap<Answer>(choose: () => Promise<Answer>): Promise<Answer> {
  let answer: Promise<Answer> | undefined
  const button = chooseButton(() => (answer = choose()))
  await page.elementLocator(button).click()
  button.remove()
  // Something else may have received the click, and then `choose` never ran.
  if (!answer) throw new Error('the tap went astray')
  return answer
}

function chooseButton(tapped: () => void) {
  const button = document.createElement('button')
  button.textContent = 'Choose'
  button.addEventListener('click', tapped)
  document.body.append(button)
  return button
}
