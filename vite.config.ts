import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'

/** The local service, which the dev server and the browser tests reach through their own port. */
export function serviceProxy(port: number) {
  const target = `http://127.0.0.1:${port}`
  return {
    '/hosts': { target, ws: true },
    '/worlds': { target, ws: true },
  }
}

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  server: {
    host: 'localhost',
    proxy: serviceProxy(Number(process.env.VOXINY_SERVICE_PORT ?? 5181)),
  },
  // Found only once they are needed, they would make the dev server load the page anew.
  optimizeDeps: { include: ['lottie-web/build/player/lottie_light', 'mediabunny', 'vant'] },
  build: { target: 'es2022', assetsInlineLimit: 0 },
})
