/*
 * Runs the two imports with a mocked system picker, and checks what they leave behind: the number
 * they return, the records in the list, the files in `/cache` and the messages shown. Each test
 * hands its files to the picker first and then calls the import. The list and the files outlast a
 * test, so they are cleaned up after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { pickFiles } from '@/platform/choosers/systemPicker'
import { fileSize, filesIn } from '@/platform/files/files'
import { deleteLocalRecords, LocalListStore } from '@/store/listStore'
import { unreadableFile } from '@/testing/unreadableFile'
import { importAlbumVideo, importLocalFiles } from './importFiles'

// `spy` keeps the real toast running and only records its calls, whereas the picker is replaced
// altogether and needs files from each test.
vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/choosers/systemPicker')

const gigabyte = 2 ** 30

beforeEach(() => {
  setAppLocale('en-US')
  vi.mocked(showAppToast).mockClear()
})
afterEach(async () => {
  if (LocalListStore.list.length) await deleteLocalRecords(LocalListStore.list.map(({ id }) => id))
})

const told = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)

function fileOf(name: string, size?: number) {
  const file = new File(['sound'], name)
  // An own property hides the getter of `File`, so a file of 5 GB takes up only the few bytes of
  // its content.
  if (size) Object.defineProperty(file, 'size', { value: size })
  return file
}

test.each([
  [['a.mp3', 'a.mp3'], 2, 'Imported'],
  [['a.MP3', 'b.txt'], 1, 'Unsupported format'],
  [['b.txt'], 0, 'Unsupported format'],
  [['large.mp3'], 0, 'Maximum supported file size is 5 GB'],
  [['a.mp3', 'large.mp3', 'c.wav'], 2, 'Files larger than 5 GB were filtered out (1)'],
  [['largest.mp3'], 1, 'Imported'],
  [['1.mp3', '2.mp3', '3.mp3', '4.mp3', '5.mp3', '6.mp3'], 5, 'Imported'],
])('of %j, %i are imported, and no other is copied', async (names, count, message) => {
  // The limit itself still passes, and one byte more is refused.
  const sizes: Record<string, number> = {
    'large.mp3': 5 * gigabyte + 1,
    'largest.mp3': 5 * gigabyte,
  }
  vi.mocked(pickFiles).mockResolvedValue(names.map((name) => fileOf(name, sizes[name])))
  expect(await importLocalFiles('')).toBe(count)
  expect(LocalListStore.list).toHaveLength(count)
  expect(filesIn('/cache')).toHaveLength(count)
  const isCut = names.length > 5
  // The notice of the cut comes before the final message, so six names give two toasts and the
  // other cases one.
  expect(told()).toEqual([...(isCut ? ['Import limit reached. First 5 imported'] : []), message])
})

test('a file that is empty or can’t be read is named, and the others are imported', async () => {
  const useless = [await unreadableFile('cloud.mp3'), new File([], 'empty.mp3')]
  vi.mocked(pickFiles).mockResolvedValue([fileOf('a.mp3'), ...useless, fileOf('c.mp3')])
  expect(await importLocalFiles('')).toBe(2)
  // The newest record heads the list, so the file imported last comes first.
  expect(LocalListStore.list.map(({ name }) => name)).toEqual(['c.mp3', 'a.mp3'])
  expect(told()).toEqual(['Couldn’t read cloud.mp3, empty.mp3'])
})

test('a video is imported as its sound, or as it is when that can’t be taken out', async () => {
  const film = await (await fetch('/service/speech/sounds/film.mp4')).blob()
  for (const [name, content, imported] of [
    ['Trip.to.sea.MP4', film, 'Trip.to.sea.m4a'],
    ['old phone.3gp', film, 'old phone.m4a'],
    ['broken.avi', 'no film', 'broken.avi'],
  ] as const) {
    vi.mocked(pickFiles).mockResolvedValue([new File([content], name)])
    // Nothing is cleaned up between the rounds of this loop, so files are counted from here.
    const before = filesIn('/cache').length
    expect(await importAlbumVideo('')).toBe(1)
    const [record] = LocalListStore.list
    expect(record).toMatchObject({ name: imported, source: 'upload' })
    expect(record?.duration).toBeGreaterThanOrEqual(content === film ? 1 : 0)
    expect(record?.size).toBe(fileSize(record?.file_path ?? ''))
    // One more file, not two: the copied video must be gone once its sound has been taken out.
    expect(filesIn('/cache')).toHaveLength(before + 1)
  }
})
