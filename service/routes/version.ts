import { readdir, readFile, stat } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { publicApi } from '../api.ts'
import { hosts } from '../hosts.ts'
import { refusals } from '../refusals.ts'
import { sendFile } from '../sendFile.ts'
import type { World } from '../world.ts'

/** An app package that somebody laid into the folder of releases, such as "voxiny-2.4.0.apk". */
interface Release {
  file: string
  version: string
}

publicApi.get('/api/version/latest', async ({ world, query, incoming, addressOf }) => {
  const { platform = '', app_version = '' } = query
  if (platform !== 'android' || !app_version) return refusals.invalid
  const [newest] = await releasesOf(world)
  // Without a release, nothing is newer than what the phone has.
  if (!newest) return { version_code: app_version, platform, is_force: 0, wgt: null }
  const { file, version } = newest
  const appName = incoming.headers.locale === 'zh-CN' ? '闻笺' : 'Voxiny'
  return {
    version_code: version,
    platform,
    title: `${appName} ${version}`,
    changelog: await notesOf(world, file),
    is_force: file.includes('required') ? 1 : 0,
    apk_download_url: `${addressOf('images')}/releases/${encodeURIComponent(file)}`,
    wgt: null,
  }
})

hosts.images.get('/releases/:file', async (c) => {
  const { world } = c.env
  const releases = await releasesOf(world)
  const release = releases.find(({ file }) => file === c.req.param('file'))
  if (!release) return c.notFound()
  const path = join(world.releaseFolder, release.file)
  const { size, mtimeMs } = await stat(path)
  const version = `${size}-${mtimeMs}`
  const file = { path, name: release.file, version, cacheControl: 'no-cache' }
  const answer = await sendFile(c.env, file)
  return new Response(answer.body?.pipeThrough(whileUnchanged(path, mtimeMs)), answer)
})

/** Breaks off when somebody copies another package over this one: half of each would look whole. */
function whileUnchanged(path: string, mtimeMs: number) {
  return new TransformStream<Uint8Array, Uint8Array>({
    async transform(chunk, controller) {
      if ((await stat(path)).mtimeMs !== mtimeMs) throw new Error(`${path} was changed`)
      controller.enqueue(chunk)
    },
  })
}

/** The newest first. */
async function releasesOf({ releaseFolder }: World): Promise<Release[]> {
  const entries = await readdir(releaseFolder, { withFileTypes: true }).catch(() => [])
  return entries
    .filter((entry) => entry.name.endsWith('.apk') && !entry.isDirectory())
    .map(({ name }) => ({ file: name, version: /\d+(\.\d+)+/.exec(name)?.[0] ?? '' }))
    .filter(({ version }) => version)
    .toSorted((one, other) => byNumbers.compare(other.version, one.version))
}

const byNumbers = new Intl.Collator('en', { numeric: true })

/** What is new, in a text file beside the package. */
function notesOf({ releaseFolder }: World, file: string) {
  return readFile(join(releaseFolder, `${parse(file).name}.txt`), 'utf8').catch(() => '')
}
