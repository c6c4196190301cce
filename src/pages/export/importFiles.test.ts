import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { fileExists, fileSize, writeFile } from '@/platform/files/files'
import { chooseFiles, chooseVideo } from '@/platform/choosers/choosers'
import { temporaryPath } from '@/platform/temporaryFiles'
import { deleteLocalRecords, LocalListStore } from '@/store/listStore'
import { importAlbumVideo, importLocalFiles } from './importFiles'

vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/choosers/choosers')

const gigabyte = 2 ** 30

beforeEach(() => {
  setAppLocale('en-US')
  vi.mocked(showAppToast).mockClear()
})
afterEach(async () => {
  if (LocalListStore.list.length) await deleteLocalRecords(LocalListStore.list.map(({ id }) => id))
})

async function chosen(name: string, content: string | Blob = 'sound', size?: number) {
  const path = temporaryPath(name)
  await writeFile(path, content)
  return { path, name, size: size ?? fileSize(path), type: '' }
}

test.each([
  [['a.mp3', 'a.mp3'], 2, 'Imported'],
  [['a.MP3', 'b.txt'], 1, 'Unsupported format'],
  [['b.txt'], 0, 'Unsupported format'],
  [['large.mp3'], 0, 'Maximum supported file size is 5 GB'],
  [['a.mp3', 'large.mp3', 'c.wav'], 2, 'Files larger than 5 GB were filtered out (1)'],
  [['largest.mp3'], 1, 'Imported'],
  [['1.mp3', '2.mp3', '3.mp3', '4.mp3', '5.mp3', '6.mp3'], 5, 'Imported'],
])('of %j, %i are imported', async (names, count, message) => {
  const sizes: Record<string, number> = {
    'large.mp3': 5 * gigabyte + 1,
    'largest.mp3': 5 * gigabyte,
  }
  const files = await Promise.all(names.map((name) => chosen(name, 'sound', sizes[name])))
  vi.mocked(chooseFiles).mockResolvedValue({ files })
  expect(await importLocalFiles('')).toBe(count)
  expect(LocalListStore.list).toHaveLength(count)
  expect(files.filter(({ path }) => fileExists(path))).toHaveLength(count)
  const told = vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)
  const isCut = names.length > 5
  expect(told).toEqual([...(isCut ? ['Import limit reached. First 5 imported'] : []), message])
})

test('a video is imported as its sound, or as it is when that can’t be taken out', async () => {
  const film = await (await fetch('/service/speech/sounds/film.mp4')).blob()
  for (const [name, content, imported] of [
    ['Trip.to.sea.MP4', film, 'Trip.to.sea.m4a'],
    ['broken.mov', 'no film', 'broken.mov'],
  ] as const) {
    const video = { ...(await chosen(name, content)), duration: 61.4 }
    vi.mocked(chooseVideo).mockResolvedValue({ files: [video] })
    expect(await importAlbumVideo('')).toBe(1)
    const [record] = LocalListStore.list
    expect(record).toMatchObject({ name: imported, duration: 61, source: 'upload' })
    expect(record?.size).toBe(fileSize(record?.file_path ?? ''))
    expect(fileExists(video.path)).toBe(imported === name)
  }
})
