import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { onEnding } from './ending.mjs'
import { home } from './home.mjs'
import { installPackages } from './packages.mjs'

installPackages()
// The app reloads by itself; a change of the service starts both anew.
const tsx = join(home, 'node_modules/tsx/dist/cli.mjs')
const server = join(home, 'scripts/devServer.mjs')
const watch = spawn(process.execPath, [tsx, 'watch', '--clear-screen=false', server], {
  cwd: home,
  stdio: 'inherit',
})
let isAskedToEnd = false
watch.on('exit', () => (process.exitCode = isAskedToEnd ? 0 : 1))
onEnding(() => {
  isAskedToEnd = true
  // Ctrl-C reaches it by itself, and a second signal would cut its own ending short.
  setTimeout(() => watch.kill(), 2000).unref()
})
