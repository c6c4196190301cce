import { installPackages } from './packages.mjs'
import { runService } from './service.mjs'

installPackages()
const service = await runService(0)

process.env.VOXINY_SERVICE_PORT = String(service.port)
const { createServer } = await import('vite')
const server = await createServer()
await server.listen()
server.printUrls()
