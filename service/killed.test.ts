/*
 * Kills the running service during sign-ins and uploads, starts it again on the same folder, and
 * checks that nothing it had confirmed is lost or half written. The shared `service` is replaced
 * after each kill, so phones are opened afresh to reach the current one. A second test kills a
 * first start while it still fills its folder.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { home } from '../scripts/home.mjs'
import { phoneAt } from './testing/phoneAt.ts'
import { startProgram } from './testing/program.ts'
import { savedRows } from './testing/savedRows.ts'
import { uploadedFiles } from './testing/uploadedFiles.ts'

const key = 'app/avatar/avatar_1_abc.bin'
const size = 3_000_000

let dataFolder: string
let service: Awaited<ReturnType<typeof startProgram>>
beforeEach(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-killed-'))
  service = await startProgram({ data: dataFolder })
})
afterEach(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

test('a service killed at any moment still has all that it confirmed, whole', async () => {
  const tokens = [await openPhone().signIn()]
  let people = 0
  let sent = 0
  let confirmed = 0

  async function signInSomebody() {
    people++
    tokens.push(await openPhone().signIn(`139${String(people).padStart(8, '0')}`))
  }

  // `sent` counts before the request and `confirmed` after the 204, so an upload cut off by the
  // kill leaves them one apart: with 7 sent and 6 confirmed, the file may hold either version.
  async function uploadNextVersion() {
    const owner = openPhone()
    owner.use(tokens[0])
    const form = await owner.signedForm(key)
    sent++
    const { status } = await owner.post(form, new Blob([Buffer.alloc(size, sent)]))
    expect(status).toBe(204)
    confirmed = sent
  }

  // The kill falls into another part of the work each time, however fast the machine is.
  for (const share of [0.1, 0.25, 0.4, 0.55, 0.7, 0.85]) {
    const start = performance.now()
    await Promise.all([signInSomebody(), uploadNextVersion()])
    // One round is timed first: if it took 200 ms, a share of 0.25 kills the service 50 ms into
    // the loops below.
    setTimeout(() => service.kill(), share * (performance.now() - start))
    await Promise.all([untilKilled(signInSomebody), untilKilled(uploadNextVersion)])

    service = await startProgram({ data: dataFolder })
    for (const token of tokens) {
      const phone = openPhone()
      phone.use(token)
      expect(await phone.call('GET', 'api/userinfo')).toMatchObject({ code: 200 })
    }
    const version = await readVersion(`${openPhone().hosts}/images/${key}`)
    expect(version).toBeGreaterThanOrEqual(confirmed)
    expect(version).toBeLessThanOrEqual(sent)
    // Each upload writes a file of its own, so a replaced or broken-off one must be gone after the
    // restart.
    expect(await uploadedFiles(dataFolder)).toHaveLength(1)
  }
})

test('a first start that is killed halfway leaves all samples to the next one', async () => {
  const data = join(dataFolder, 'new')
  const options = ['--import', 'tsx', 'service/main.ts', '--data', data]
  const first = spawn(process.execPath, options, { cwd: home, stdio: 'ignore' })
  const ended = once(first, 'exit')
  const files = () => readdir(join(data, 'mainland/objects')).catch(() => [])
  await vi.waitUntil(async () => (await files()).length > 1, { interval: 5, timeout: 50_000 })
  first.kill('SIGKILL')
  await ended

  const next = await startProgram({ data })
  await next.stop()
  // The service of `beforeEach` started undisturbed in the outer folder, so its rows are the full
  // set.
  expect(await savedRows(data)).toHaveLength((await savedRows(dataFolder)).length)
})

function openPhone() {
  return phoneAt(service.address, () => service.printed.join('\n'))
}

/**
 * An error is what ends the loop; one that comes while the service hasn't been killed fails the
 * test.
 */
async function untilKilled(work: () => Promise<void>) {
  try {
    for (;;) await work()
  } catch (error) {
    if (!service.isKilled()) throw error
    await service.stop()
  }
}

/** Each byte of the file tells its version. */
async function readVersion(address: string) {
  const bytes = Buffer.from(await (await fetch(address)).arrayBuffer())
  const version = bytes[0] ?? 0
  expect(bytes.equals(Buffer.alloc(size, version))).toBe(true)
  return version
}
