import { stat } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { hosts } from '../hosts.ts'
import { sendFile } from '../sendFile.ts'

/** The pictures that come with the service. `npm run pictures` makes them. */
hosts.images.get('/:name{[\\w-]+(/[\\w-]+)*\\.(png|jpg)}', async ({ req, env }, next) => {
  const name = req.param('name')
  const path = fileURLToPath(new URL(`../images/${name}`, import.meta.url))
  const file = await stat(path).catch(() => undefined)
  if (!file) return next()
  const version = `${file.size}-${file.mtimeMs}`
  return sendFile(env, { path, name, version, cacheControl: 'public, max-age=86400' })
})
