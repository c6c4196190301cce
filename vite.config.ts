import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vite'

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  server: { host: 'localhost' },
  // Found only once they are needed, they would make the dev server load the page anew.
  optimizeDeps: {
    include: ['lottie-web/build/player/lottie_light', 'mediabunny', 'qr/decode.js', 'vant'],
  },
  build: { target: 'es2022', assetsInlineLimit: 0 },
})
