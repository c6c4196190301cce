/*
 * Tests which app package the service offers, and what a download does when its file changes. Each
 * test has a data folder of its own, and packages are laid into its "releases" folder while the
 * service runs, so a new one has to show up without a restart.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let dataFolder: string
let service: ServiceAndPhone
beforeEach(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-releases-'))
  service = await startServiceAndPhone({ dataFolder })
})
afterEach(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

const latest = () =>
  service.phone.call('GET', 'api/version/latest?platform=android&app_version=2.3.4')

const lay = (file: string, contents: string, flag = 'w') =>
  writeFile(join(dataFolder, 'releases', file), contents, { flag })

test('the newest package in the folder of releases is offered with its notes', async () => {
  // With no release, the phone hears its own version back.
  expect(await latest()).toMatchObject({ code: 200, data: { version_code: '2.3.4', wgt: null } })

  // Sorted as text, 2.9.0 would come after 2.10.0. The unfinished ".part" file and the folder
  // named like a package must not count, though their versions are higher.
  await lay('voxiny-2.9.0.apk', 'older')
  await lay('voxiny 2.10.0-175.apk', 'newer')
  await lay('voxiny 2.10.0-175.txt', 'Speakers have names')
  await lay('voxiny-3.0.0.apk.part', 'still on its way')
  await mkdir(join(dataFolder, 'releases', 'unpacked-3.1.0.apk'))
  const { data } = await latest()
  expect(data).toMatchObject({
    version_code: '2.10.0',
    platform: 'android',
    title: 'Voxiny 2.10.0',
    changelog: 'Speakers have names',
    is_force: 0,
  })
  const file = await fetch(String(data.apk_download_url))
  expect(await file.text()).toBe('newer')
  expect((await fetch(`${service.phone.hosts}/images/releases/..%2Fmainland`)).status).toBe(404)

  await lay('voxiny-2.11.0-required.apk', 'must')
  expect((await latest()).data).toMatchObject({ version_code: '2.11.0', is_force: 1 })
})

test('a package that is replaced while a phone fetches it does not arrive as half of each', async () => {
  const length = 30_000_000
  await lay('voxiny-2.9.0.apk', 'a'.repeat(length))
  const { data } = await latest()
  const file = await fetch(String(data.apk_download_url))
  // With "r+" the file is overwritten in place and keeps its length, so only its time of change
  // gives the replacement away.
  await lay('voxiny-2.9.0.apk', 'b'.repeat(length), 'r+')
  // Turns both outcomes into a word, so that a download that breaks off doesn't throw.
  const end = file.arrayBuffer().then(
    () => 'whole',
    () => 'broken off',
  )
  expect(await end).toBe('broken off')
})
