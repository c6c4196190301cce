import { expect, test, vi } from 'vitest'
import { adoptFile, readFile } from './files/files'
import { clearLastSharedFiles, getLastSharedFiles, receiveSharedFiles } from './sharedFiles'

vi.mock('./files/files', { spy: true })

/** As the service worker does it. */
async function beginShare(name: string) {
  const root = await navigator.storage.getDirectory()
  const inbox = await root.getDirectoryHandle('shared', { create: true })
  const file = await inbox.getFileHandle(name, { create: true })
  const writable = await file.createWritable()
  await writable.write(name)
  return { end: () => writable.close() }
}

async function share(name: string) {
  await (await beginShare(name)).end()
}

const paths = (): string[] =>
  JSON.parse(getLastSharedFiles()).map(({ filePath }: { filePath: string }) => filePath)

/** Imports what is there, share for share. */
async function importAll() {
  const texts: string[] = []
  while (paths().length) {
    for (const path of paths()) texts.push(await (await readFile(path)).text())
    clearLastSharedFiles(paths())
  }
  return texts
}

test('a file that comes in while another is imported is not forgotten', async () => {
  await share('1-0000 a.m4a')
  await receiveSharedFiles()
  const first = paths()
  await share('2-0000 b.m4a')
  const { adoptFile: adopt } =
    await vi.importActual<typeof import('./files/files')>('./files/files')
  vi.mocked(adoptFile).mockImplementationOnce((...file) => {
    clearLastSharedFiles(first)
    return adopt(...file)
  })
  await receiveSharedFiles()
  expect(await importAll()).toEqual(['2-0000 b.m4a'])
})

test('a file that is still being written keeps no other, and comes in once it is whole', async () => {
  const slow = await beginShare('1-0000 slow.m4a')
  await share('2-0000 b.m4a')
  await receiveSharedFiles()
  expect(await importAll()).toEqual(['2-0000 b.m4a'])
  await slow.end()
  await receiveSharedFiles()
  expect(await importAll()).toEqual(['1-0000 slow.m4a'])
})

test('shares that are received at the same time all come in, once', async () => {
  await share('1-0000 a.m4a')
  const one = receiveSharedFiles()
  await share('2-0000 b.m4a')
  await Promise.all([one, receiveSharedFiles(), receiveSharedFiles()])
  expect(await importAll()).toEqual(['1-0000 a.m4a', '2-0000 b.m4a'])
})

test('only the files that opened the installed app are known to come from the phone', async () => {
  vi.spyOn(window, 'matchMedia').mockReturnValueOnce({ matches: true } as MediaQueryList)
  await share('1-0000 planted.m4a')
  await share('2-0000 own.m4a')
  location.hash = '#shared=2'
  await receiveSharedFiles()
  expect(location.hash).toBe('')
  for (const isFromPhone of [false, true]) {
    expect(JSON.parse(getLastSharedFiles())).toEqual([{ filePath: paths()[0], isFromPhone }])
    clearLastSharedFiles(paths())
  }
})
