import { expect, test } from 'vitest'
import { openFiles, readFile } from '../files/files'
import { mediaDuration } from '../media/soundTrack'
import { sleep } from '../sleep'
import { mendSoundFile } from './soundFile'

/** What is lost once in a while is lost: no second try may hide it, so a busy machine gets its time. */
const onceOnly = { retry: 0, timeout: 300_000 }

/** The first recorder of a busy machine takes its time. */
const start = { timeout: 60_000 }

test('a kill costs 0.1 s at most, and the next start has a file that plays', onceOnly, async () => {
  for (let delay = 1000; delay < 1500; delay += 90) {
    const frame = document.body.appendChild(document.createElement('iframe'))
    frame.allow = 'microphone'
    const { eval: run } = frame.contentWindow as Window & typeof globalThis
    const load = (path: string) => run(`import('${new URL(path, import.meta.url).href}')`)
    const files: typeof import('../files/files') = await load('../files/files.ts')
    await files.openFiles()
    const plugin: typeof import('../plugins/ts-record') = await load('../plugins/ts-record.ts')
    const recorder = new plugin.RecordManager('standard')
    recorder.startRecording()
    await expect.poll(() => recorder.getRecordedDuration(), start).toBeGreaterThan(0)
    await sleep(delay)
    const path = recorder.getRecordingFilePath()
    const heard = recorder.getRecordedDuration()
    frame.remove()

    // The next start looks at the file at once; a removed page's worker writes on for up to 2 s.
    await openFiles()
    const duration = await mendSoundFile(path)
    expect(duration).toBeGreaterThanOrEqual(heard)
    expect((await mediaDuration(await readFile(path))) * 1000).toBeCloseTo(duration, 0)
  }
})
