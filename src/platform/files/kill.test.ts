import { expect, test } from 'vitest'
import { sleep } from '../sleep'
import { openContents } from './contentTask'
import { openIndex, removeNamelessContents } from './fileIndex'
import { readRecords } from '../database'
import {
  appendFile,
  deleteFolder,
  filesIn,
  fileSize,
  openFiles,
  readFile,
  writeFile,
} from './files'

/** The app in a page of its own, which can end at any moment. */
async function openPage() {
  const frame = document.body.appendChild(document.createElement('iframe'))
  const { eval: run, ReadableStream } = frame.contentWindow as Window & typeof globalThis
  const address = new URL('./files.ts', import.meta.url).href
  const files: typeof import('./files') = await run(`import('${address}')`)
  await files.openFiles()
  return { files, ReadableStream, kill: () => frame.remove() }
}

const sentence = (number: number) => `${number}`.padEnd(5000, '.')
const textOf = async (path: string) => (await readFile(path)).text()

/** What is lost once in a while is lost: no second try may hide it, so a busy machine gets its time. */
const onceOnly = { retry: 0, timeout: 300_000 }

test('a kill loses no acknowledged append and shows no half one', onceOnly, async () => {
  for (let delay = 0; delay < 40; delay += 4) {
    await writeFile('transcript', '')
    const { files, kill } = await openPage()
    let called = 0
    let acknowledged = 0
    const append = async () => {
      for (;;) {
        await files.appendFile('transcript', sentence(called++))
        acknowledged++
      }
    }
    void append()
    await sleep(delay)
    kill()

    await openIndex()
    const kept = fileSize('transcript') / 5000
    expect(kept).toBeGreaterThanOrEqual(acknowledged)
    expect(kept).toBeLessThanOrEqual(called)
    await appendFile('transcript', sentence(kept))
    const sentences = Array.from({ length: kept + 1 }, (_, number) => sentence(number))
    expect(await textOf('transcript')).toBe(sentences.join(''))
  }
})

test('a kill leaves the old or the new content of a file that is replaced', onceOnly, async () => {
  const versions = ['a', 'b'].map((letter) => letter.repeat(3_000_000))
  await writeFile('replaced', 'a'.repeat(3_000_000))
  for (let delay = 0; delay < 40; delay += 4) {
    const { files, kill } = await openPage()
    const replace = async () => {
      for (;;) for (const version of versions) await files.writeFile('replaced', version)
    }
    void replace()
    await sleep(delay)
    kill()

    await openIndex()
    expect(versions.includes(await textOf('replaced'))).toBe(true)
  }
})

test('what a kill left without a name is cleaned away, what is being written stays', async () => {
  await removeNamelessContents()
  await writeFile('named', 'named')
  const named = await countContents()
  let download: ReadableByteStreamController | undefined
  const start = (source: ReadableByteStreamController) => {
    source.enqueue(new Uint8Array(5_000_000))
    download = source
  }
  const killed = await openPage()
  void killed.files.writeFile('half', new killed.ReadableStream({ type: 'bytes', start }))
  const writing = writeFile('slow', new ReadableStream({ type: 'bytes', start }))
  await expect.poll(countContents).toBe(named + 2)
  killed.kill()

  await removeNamelessContents()

  expect(await countContents()).toBe(named + 1)
  download?.close()
  download?.byobRequest?.respond(0)
  await writing
  expect((await textOf('slow')).length).toBe(5_000_000)
  expect(await textOf('named')).toBe('named')
})

test('recordings outlive a database that the browser had to make anew', async () => {
  const { files, kill } = await openPage()
  await files.writeFile('recording', 'sound')
  kill()
  await loseNames()

  await openFiles()
  await expect.poll(() => filesIn('/user/found').length).toBeGreaterThan(0)
  await removeNamelessContents()
  expect(await Promise.all(filesIn('/user/found').map(textOf))).toContain('sound')
})

test('what a kill leaves of the first file does not come back as a recording', async () => {
  await loseNames()
  await openFiles()
  const root = ['/user/', 'folder']
  await expect.poll(() => readRecords('files')).toContainEqual(root)
  deleteFolder('/user/found')
  await expect.poll(() => readRecords('files')).toEqual([root])

  const { files, ReadableStream: FrameStream, kill } = await openPage()
  const before = await countContents()
  const start = (source: ReadableByteStreamController) => source.enqueue(new Uint8Array(5_000_000))
  void files.writeFile('half', new FrameStream({ type: 'bytes', start }))
  await expect.poll(countContents).toBe(before + 1)
  kill()

  await openFiles()
  await removeNamelessContents()
  expect(await countContents()).toBe(before)
  expect(filesIn('/user')).toEqual([])
})

function loseNames() {
  return new Promise((resolve) => {
    const request = indexedDB.open('voxiny')
    request.addEventListener('success', () => {
      const transaction = request.result.transaction('files', 'readwrite')
      transaction.objectStore('files').clear()
      transaction.addEventListener('complete', resolve)
      request.result.close()
    })
  })
}

async function countContents() {
  let count = 0
  for await (const _ of (await openContents()).keys()) count++
  return count
}
