import { expect, test, vi } from 'vitest'
import { extend, makeContent } from './contents'
import { openContents } from './contentTask'
import { nameContent } from './fileIndex'
import {
  appendFile,
  copyFile,
  deleteFile,
  deleteFolder,
  fileAddress,
  fileDigest,
  fileExists,
  filesIn,
  fileSize,
  makeFolder,
  openFiles,
  readFile,
  renameFile,
  userDataDir,
  writeFile,
} from './files'

const textOf = async (path: string) => (await readFile(path)).text()

test('names, folders and contents are there after a restart', async () => {
  await writeFile('/user/a/first.txt', 'one')
  await writeFile('file:///cache/second.txt', new Blob(['two']))
  copyFile('/user/a/first.txt', '/user/b/copy.txt')
  renameFile('/cache/second.txt', '/user/a/renamed.txt')
  makeFolder('/user/empty/inner')
  await writeFile('/user/gone/1', '1')
  deleteFolder('/user/gone')
  deleteFile('/user/a/first.txt')

  await openFiles()

  expect(filesIn('/user')).toEqual(['/user/a/renamed.txt', '/user/b/copy.txt'])
  expect(fileExists('/user/empty')).toBe(true)
  expect(fileExists('/user/gone')).toBe(false)
  expect(await textOf('/user/b/copy.txt')).toBe('one')
  expect(await textOf('/user/a/renamed.txt')).toBe('two')
})

test('a copy keeps its content when either file is written to', async () => {
  await writeFile('original', 'a')
  copyFile('original', 'copy')
  copyFile('original', 'second')
  await appendFile('original', 'b')
  await writeFile('copy', 'c')
  await appendFile('copy', 'd')
  await appendFile('second', 'e')
  expect(await textOf('original')).toBe('ab')
  deleteFile('original')
  expect(await textOf('copy')).toBe('cd')
  expect(await textOf('second')).toBe('ae')
})

test('writes that nobody waits for keep their order', async () => {
  const array = new TextEncoder().encode('1')
  const writes = [writeFile('order', '0'), appendFile('order', array)]
  array.fill(0)
  writes.push(appendFile('order', new Blob(['2'])), appendFile('order', '三'))
  await Promise.all(writes)
  expect(await textOf('order')).toBe('012三')
})

test('a stream becomes a file, or leaves the old one when it fails', async () => {
  const chunks = new Blob(Array(30).fill('A'.repeat(300_000))).stream()
  await writeFile('stream', chunks)
  expect(fileSize('stream')).toBe(9_000_000)
  expect(await textOf('stream')).toMatch(/^A+$/)

  const lost = new Error('connection lost')
  const broken = new ReadableStream({
    type: 'bytes',
    pull: (controller) => controller.error(lost),
  })
  await expect(writeFile('stream', broken)).rejects.toBe(lost)
  expect(fileSize('stream')).toBe(9_000_000)
})

test('several files are joined, and a file is read at its address', async () => {
  await writeFile('part0', 'one ')
  await writeFile('part1', 'two')
  await writeFile('whole.txt', new Blob([await readFile('part0'), await readFile('part1')]))
  expect((await readFile('whole.txt')).name).toBe('whole.txt')
  const [address, again] = await Promise.all(['whole.txt', 'whole.txt'].map(fileAddress))
  expect(again).toBe(address)
  expect(await (await fetch(address ?? '')).text()).toBe('one two')
  expect(await fileDigest('part1')).toBe(
    '3fc4ccfe745870e2c0d99f71f30ff0656c8dedd41cc1d7d3d376b0dbe685e2f3',
  )
})

test('no file of a stranger runs at its address as a page of the app', async () => {
  const page = '<svg xmlns="http://www.w3.org/2000/svg"><script>1</script></svg>'
  await Promise.all(['a.svg', 'a.png', 'a'].map((path) => writeFile(path, page)))
  expect(await fileAddress('a.svg')).toBe(`data:image/svg+xml;base64,${btoa(page)}`)
  const types = ['a.png', 'a'].map(async (path) => (await fetch(await fileAddress(path))).headers)
  expect((await Promise.all(types)).map((headers) => headers.get('Content-Type'))).toEqual([
    'image/png',
    'application/octet-stream',
  ])
})

test('a file that could not be read once gets its address with the next try', async () => {
  await writeFile('busy.png', '1')
  vi.spyOn(FileSystemFileHandle.prototype, 'getFile').mockRejectedValueOnce(new Error('busy'))
  await expect(fileAddress('busy.png')).rejects.toThrow('busy')
  expect(await fileAddress('busy.png')).toMatch(/^blob:/)
})

test('what is missing, a root or outside of both can’t be used', async () => {
  await writeFile('kept', 'kept')
  expect(fileSize('missing')).toBe(-1)
  expect(copyFile('missing', 'copy') || renameFile('missing', 'new')).toBe(false)
  expect(deleteFile('missing') || deleteFolder('missing')).toBe(false)
  expect(copyFile('kept', '/user/../kept') || renameFile('kept', userDataDir)).toBe(false)
  expect(deleteFolder('') || deleteFolder('/') || deleteFolder(`${userDataDir}/`)).toBe(false)
  expect(filesIn('/')).toEqual([])
  await expect(appendFile('missing', 'x')).rejects.toMatchObject({ errCode: 1300002 })
  await expect(readFile('missing')).rejects.toMatchObject({ errCode: 1300002 })
  await expect(writeFile('/etc/passwd', 'x')).rejects.toMatchObject({ errCode: 1300013 })
  expect(await textOf('kept')).toBe('kept')
})

const second = new Uint8Array(12_000)

test('an append to a long recording costs no more than one to a new file', async () => {
  await writeFile('new.m4a', second)
  // Only its end is written: slow machines take long for all of it.
  const short = await makeContent(second.slice())
  const long = await extend({ ...short, size: 100_000_000 }, second.slice())
  await nameContent([['/user/long.m4a', long]])
  const ofNew: number[] = []
  const ofLong: number[] = []
  for (let count = 0; count < 11; count++) {
    ofNew.push(await durationOf(appendFile('new.m4a', second)))
    ofLong.push(await durationOf(appendFile('long.m4a', second)))
  }
  expect(fileSize('long.m4a')).toBe(100_000_000 + 12 * second.length)
  expect(medianOf(ofLong)).toBeLessThan(3 * medianOf(ofNew) + 10)
})

// A busy disk takes its time for a hundred files.
test('a recording goes on while many files are deleted', { timeout: 300_000 }, async () => {
  const folder = await openContents()
  const contents = Array.from({ length: 100 }, () => crypto.randomUUID())
  for (const content of contents) await folder.getFileHandle(content, { create: true })
  makeFolder('many')
  await nameContent(contents.map((content, at) => [`/user/many/${at}`, { content, size: 0 }]))
  await writeFile('recording', second)

  const isThere = (content = '') =>
    folder.getFileHandle(content).then(
      () => true,
      () => false,
    )
  for (const path of filesIn('/user/many')) deleteFile(path)
  let appends = 0
  for (; await isThere(contents.at(-1)); appends++) await appendFile('recording', second)
  expect(appends).toBeGreaterThan(15)
})

async function durationOf(work: Promise<unknown>) {
  const start = performance.now()
  await work
  return performance.now() - start
}

function medianOf(values: number[]) {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0
}
