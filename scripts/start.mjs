/*
 * Starts the app from the command line: checks the port, installs the packages, builds what has
 * changed and then runs the service. A bad port ends it before any of that work.
 */
import { parseArgs } from 'node:util'
import { buildWhenChanged, builtApp } from './build.mjs'
import { installPackages } from './packages.mjs'

const port = readPort()
if (!Number.isInteger(port) || port < 1 || port > 65535) {
  console.error('The port is a number from 1 to 65535, as in: npm start -- --port 5180')
  process.exit(1)
}

installPackages()
await buildWhenChanged()
/**
 * Imported this late because service.mjs loads tsx at once, which needs the packages.
 */
const { runService } = await import('./service.mjs')
const { address } = await runService(port, builtApp)
console.log(`Voxiny runs at ${address}
Sign in with any e-mail address or phone number: the code appears here.
The app's scanner signs in to ${address}/hosts/mainland/website/sign-in
Ctrl-C ends it.`)

/** 0 when the words behind the command make no sense. */
function readPort() {
  try {
    const { values } = parseArgs({ options: { port: { type: 'string' } } })
    return Number(values.port ?? process.env.PORT ?? 5180)
  } catch {
    return 0
  }
}
