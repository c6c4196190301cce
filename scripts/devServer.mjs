import { createServer } from 'vite'
import { runService } from './service.mjs'
import { serviceProxy } from './serviceProxy.mjs'

// The watcher would wait for a change of the sources, and none mends what keeps a service from starting.
const endWatcher = () => process.kill(process.ppid)
const { port } = await runService(0, undefined, endWatcher)
const server = await createServer({ server: { proxy: serviceProxy(port) } })
await server.listen()
server.printUrls()
