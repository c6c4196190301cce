import { expect, test } from 'vitest'
import { openIndex } from './files/fileIndex'
import { readFile } from './files/files'
import { getLastSharedFiles, receiveSharedFiles } from './sharedFiles'
import { openStorage } from './storage'

test.each(['before', 'after'])(
  'a shared file comes in although the app ends right %s it is taken over',
  async (order) => {
    const root = await navigator.storage.getDirectory()
    const inbox = await root.getDirectoryHandle('shared', { create: true })
    const file = await inbox.getFileHandle(`1-0000 ${order}.m4a`, { create: true })
    const writable = await file.createWritable()
    await writable.write(order)
    await writable.close()

    // The app in a page of its own, which ends as soon as it moves the file.
    const frame = document.body.appendChild(document.createElement('iframe'))
    const app = frame.contentWindow as Window & typeof globalThis
    const handle = app.FileSystemFileHandle.prototype as unknown as {
      move: (...to: unknown[]) => Promise<void>
    }
    const { move } = handle
    const ended = new Promise<void>((resolve) => {
      handle.move = async function (...to) {
        if (order === 'after') await move.apply(this, to)
        resolve()
        await new Promise(() => {})
      }
    })
    const address = new URL('./sharedFiles.ts', import.meta.url).href
    const earlier: { receiveSharedFiles: typeof receiveSharedFiles } = await app.eval(
      `import('${address}')`,
    )
    void earlier.receiveSharedFiles()
    await ended
    frame.remove()

    await Promise.all([openStorage(), openIndex()])
    await receiveSharedFiles()
    const files: { filePath: string }[] = JSON.parse(getLastSharedFiles())
    const texts = files.map(async ({ filePath }) => (await readFile(filePath)).text())
    expect((await Promise.all(texts)).at(-1)).toBe(order)
  },
)
