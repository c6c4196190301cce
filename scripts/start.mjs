import { parseArgs } from 'node:util'
import { buildWhenChanged, builtApp } from './build.mjs'
import { installPackages } from './packages.mjs'
import { runService } from './service.mjs'

const { values } = parseArgs({ options: { port: { type: 'string' } } })
const port = Number(values.port ?? process.env.PORT ?? 5180)

installPackages()
await buildWhenChanged()
const { address } = await runService(port, builtApp)
console.log(`Voxiny runs at ${address}\nCtrl-C ends it.`)
