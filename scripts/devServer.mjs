import { createServer } from 'vite'
import { runService } from './service.mjs'
import { serviceProxy } from './serviceProxy.mjs'

const { port } = await runService(0)
const server = await createServer({ server: { proxy: serviceProxy(port) } })
await server.listen()
server.printUrls()
