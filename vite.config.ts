import vue from '@vitejs/plugin-vue'
import { fileURLToPath } from 'node:url'
import { defineConfig, type Plugin } from 'vite'

export default defineConfig({
  plugins: [vue(), chartPage()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  server: { host: 'localhost' },
  // Found only once they are needed, they would make the dev server load the page anew.
  optimizeDeps: {
    include: ['lottie-web/build/player/lottie_light', 'mediabunny', 'qr/decode.js', 'vant'],
  },
  build: {
    target: 'es2022',
    assetsInlineLimit: 0,
    // What every start loads is one file, however large.
    chunkSizeWarningLimit: 2000,
    rolldownOptions: { output: { codeSplitting: { groups: firstFiles() } } },
  },
})

/** A phone asks for a few files at the start, not for each module that other pages use too. */
function firstFiles() {
  return [
    {
      name: 'phone',
      tags: ['$initial' as const],
      test: /[\\/]src[\\/]platform[\\/]|preload-helper/,
      priority: 2,
    },
    // The app starts only when `start.ts` stays outside.
    { name: 'home', test: /[\\/]src[\\/](main\.ts|pages[\\/]index[\\/]index\.vue)$/, priority: 1 },
  ]
}

/**
 * The page into which the app writes what others made, such as charts. It names the library that they
 * may load, for which the server leaves a way open.
 */
function chartPage(): Plugin {
  let source = ''
  return {
    name: 'chart-page',
    configResolved({ env }) {
      const library: string = env.VITE_CHART_LIBRARY ?? ''
      source = `<!doctype html><meta name="chart-library" content="${library}">`
    },
    generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'static/chart.html', source })
    },
    configureServer({ middlewares }) {
      middlewares.use('/static/chart.html', (_, answer) => {
        answer.setHeader('Content-Type', 'text/html').end(source)
      })
    },
  }
}
