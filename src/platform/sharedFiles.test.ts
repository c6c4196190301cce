import { expect, onTestFinished, test, vi } from 'vitest'
import { readFile, writeFile } from './files/files'
import { sleep } from './sleep'
import { readStorage } from './storage'
import {
  clearLastSharedFiles,
  followShares,
  getLastSharedFiles,
  receiveSharedFiles,
  takeFilesOfOldInbox,
} from './sharedFiles'

vi.mock('./files/files', { spy: true })
const { writeFile: write } = await vi.importActual<typeof import('./files/files')>('./files/files')

const formOf = (...files: Blob[]) => {
  const form = new FormData()
  for (const file of files) form.append('files', file)
  return new Response(form).blob()
}
/** As the service worker does it. */
const give = (...forms: Blob[]) =>
  receiveSharedFiles({
    own: '0',
    forms: Promise.resolve(forms.map((form, index) => [String(index), form])),
    confirm: () => {},
  })
const sound = (name: string) => new File([`the sound of ${name}`], name)

/** Imports what is there, share for share. */
async function importAll() {
  const shares: string[][] = []
  for (;;) {
    const files: { filePath: string }[] = JSON.parse(getLastSharedFiles())
    const paths = files.map(({ filePath }) => filePath)
    if (!paths.length) return shares
    shares.push(await Promise.all(paths.map(async (path) => (await readFile(path)).text())))
    clearLastSharedFiles(paths)
  }
}

test('shares that come together are imported one by one, and none before it is whole', async () => {
  void give(await formOf(sound('a'), sound('b')), await formOf(sound('c')))
  const imported: string[][] = []
  for (; imported.length < 2; await sleep(1)) imported.push(...(await importAll()))
  expect(imported).toEqual([['the sound of a', 'the sound of b'], ['the sound of c']])
})

test('a file that can’t be copied comes in empty, and the others whole', async () => {
  vi.mocked(writeFile).mockImplementation((path, data) => {
    const isGone = path.endsWith('b.mp3') && data instanceof Blob
    return isGone ? Promise.reject(new Error('gone')) : write(path, data)
  })
  onTestFinished(() => void vi.mocked(writeFile).mockReset())
  await give(await formOf(sound('a.mp3'), sound('b.mp3'), sound('c.mp3')))
  expect(await importAll()).toEqual([['the sound of a.mp3', '', 'the sound of c.mp3']])
})

test('a share is noted by the name of its file while another one is still being copied', async () => {
  let goOn = () => {}
  const isFree = new Promise<void>((resolve) => (goOn = resolve))
  vi.mocked(writeFile).mockImplementation(async (path, data) => {
    if (data instanceof Blob) await isFree
    return write(path, data)
  })
  onTestFinished(() => void vi.mocked(writeFile).mockReset())
  void give(await formOf(sound('a.mp3')), await formOf(sound('b.mp3')))
  const noted = () => JSON.stringify(readStorage('shared_files') ?? '')
  await expect.poll(noted).toMatch(/a\.mp3.*b\.mp3|b\.mp3.*a\.mp3/)
  expect(await importAll()).toEqual([])
  goOn()
  const imported: string[][] = []
  for (; imported.length < 2; await sleep(1)) imported.push(...(await importAll()))
  expect(imported).toEqual([['the sound of a.mp3'], ['the sound of b.mp3']])
})

test('a share that the page before has copied already is not called lost by its own page', async () => {
  const arrivals: Promise<boolean>[] = []
  followShares((arrival) => void arrivals.push(arrival))
  onTestFinished(() => followShares(() => {}))
  // The service worker has brought this page, and has let go of the share.
  vi.spyOn(performance, 'getEntriesByType').mockReturnValue([])
  onTestFinished(() => void vi.restoreAllMocks())
  await give(await formOf(sound('a.mp3')))
  await give()
  expect(await Promise.all(arrivals)).not.toContain(false)
  expect(await importAll()).toEqual([['the sound of a.mp3']])
})

test('only the share that opened the installed app is known to come from the phone', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList)
  onTestFinished(() => void vi.restoreAllMocks())
  await give(await formOf(sound('own.mp3')), await formOf(sound('planted.mp3')))
  for (const isFromPhone of [true, false]) {
    const files: { filePath: string }[] = JSON.parse(getLastSharedFiles())
    expect(files).toEqual([{ filePath: expect.any(String), isFromPhone }])
    clearLastSharedFiles(files.map(({ filePath }) => filePath))
  }
})

test('files that an earlier version left in its folder come in share by share, once, also after a full disk', async () => {
  const root = await navigator.storage.getDirectory()
  const inbox = await root.getDirectoryHandle('shared', { create: true })
  for (const name of ['2-0000 c d.mp3', '1-0001 b.mp3', '1-0000 a.mp3']) {
    const file = await inbox.getFileHandle(name, { create: true })
    const writable = await file.createWritable()
    await writable.write(name)
    await writable.close()
  }
  vi.mocked(writeFile).mockImplementation((path, data) => {
    const isFull = path.endsWith('b.mp3') && data instanceof Blob
    return isFull ? Promise.reject(new Error('the disk is full')) : write(path, data)
  })
  await takeFilesOfOldInbox()
  const [{ filePath }] = JSON.parse(getLastSharedFiles())
  expect(filePath).toMatch(/\/a\.mp3$/)
  vi.mocked(writeFile).mockReset()
  await takeFilesOfOldInbox()
  await takeFilesOfOldInbox()
  expect(await importAll()).toEqual([['1-0000 a.mp3', ''], ['2-0000 c d.mp3'], ['1-0001 b.mp3']])
})
