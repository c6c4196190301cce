import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { phoneAt } from './testing/phone.ts'

const key = 'app/avatar/avatar_1_abc.bin'
const size = 3_000_000

let dataFolder: string
let service: ChildProcess
beforeEach(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-killed-'))
})
afterEach(async () => {
  service.kill('SIGKILL')
  await rm(dataFolder, { recursive: true })
})

test('a service killed at any moment still has all that it confirmed, whole', async () => {
  let { openPhone } = await startService()
  const tokens = [await openPhone().signIn()]
  let people = 0
  let sent = 0
  let confirmed = 0

  async function signInSomebody() {
    people++
    tokens.push(await openPhone().signIn(`139${String(people).padStart(8, '0')}`))
  }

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
    setTimeout(() => service.kill('SIGKILL'), share * (performance.now() - start))
    await Promise.all([untilKilled(signInSomebody), untilKilled(uploadNextVersion)])

    openPhone = (await startService()).openPhone
    for (const token of tokens) {
      const phone = openPhone()
      phone.use(token)
      expect(await phone.call('GET', 'api/userinfo')).toMatchObject({ code: 200 })
    }
    const version = await readVersion(`${openPhone().hosts}/images/${key}`)
    expect(version).toBeGreaterThanOrEqual(confirmed)
    expect(version).toBeLessThanOrEqual(sent)
    expect(await readdir(join(dataFolder, 'mainland/objects'))).toHaveLength(1)
  }
})

async function startService() {
  const main = fileURLToPath(new URL('./main.ts', import.meta.url))
  service = spawn(process.execPath, ['--import', 'tsx', main, '--data', dataFolder])
  let printed = ''
  service.stdout?.on('data', (part) => {
    printed += part
  })
  while (!printed.includes('\n')) await once(service.stdout as NodeJS.EventEmitter, 'data')
  const [address = ''] = printed.split('\n')
  return { openPhone: () => phoneAt(address, () => printed) }
}

async function untilKilled(work: () => Promise<void>) {
  try {
    for (;;) await work()
  } catch (error) {
    if (!service.killed) throw error
    if (service.signalCode === null) await once(service, 'exit')
  }
}

/** Each byte of the file tells its version. */
async function readVersion(address: string) {
  const bytes = Buffer.from(await (await fetch(address)).arrayBuffer())
  const version = bytes[0] ?? 0
  expect(bytes.equals(Buffer.alloc(size, version))).toBe(true)
  return version
}
