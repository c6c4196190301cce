/*
 * Checks that a made file outlives the cleaning only while a question refers to it or it is still
 * young. Two files are kept, one of them is named in a saved task, and the cleaning runs once
 * before and once after the clock moves.
 */
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openBareWorld } from '../testing/world.ts'
import { accountOfOwner } from './accounts.ts'
import { keepMadeFile, removeUnusedFiles } from './agentFiles.ts'
import { agentTasks, newTask } from './agentTasks.ts'

test('a file goes when its question was deleted while the assistant made it', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'voxiny-made-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const world = await openBareWorld(undefined, folder)
  const account = accountOfOwner(world, 'phone', '13800000001')
  const make = (name: string) => {
    const contents = Buffer.from(name)
    const made = { name, type: 'text/plain', artifactType: 'txt_file', contents }
    return keepMadeFile(world, { account, space: account.id }, made)
  }
  const [used] = [await make('used.txt'), await make('unused.txt')]
  const work = { startedAt: 0, steps: [], answer: '', sources: [], questions: [], files: [used.id] }
  const question = { conversation: 'cnv_1', question: 'Text file', locale: 'en-US' } as const
  agentTasks(world).put(newTask({ ...question, work }))

  // Both are younger than the hour that making may take, so even the one without a question stays.
  await removeUnusedFiles(world)
  expect(await readdir(folder)).toHaveLength(2)
  // Two hours exceed that hour. Only Date is faked, so that timers go on as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 60 * 60 * 1000 })
  onTestFinished(() => void vi.useRealTimers())
  await removeUnusedFiles(world)
  expect(await readdir(folder)).toHaveLength(1)
})
