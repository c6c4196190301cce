import { createServer } from 'vite'
import { runService } from './service.mjs'

const service = await runService(0)
process.env.VOXINY_SERVICE_PORT = String(service.port)
const server = await createServer()
await server.listen()
server.printUrls()
