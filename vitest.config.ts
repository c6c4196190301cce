import { playwright } from '@vitest/browser-playwright'
import { mkdtempSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { defineConfig, mergeConfig } from 'vitest/config'
import { findChromium } from './scripts/chromium.mjs'
import { serviceProxy } from './scripts/serviceProxy.mjs'
import appConfig from './vite.config.ts'

/** The service of the browser tests: the set-up file starts it, the browser's server forwards to it. */
const servicePort = await freePort()

/** Without a profile on the disk, browsers keep files in memory, where they are far slower. */
const isBench = process.argv.includes('bench')

const phone = { width: 390, height: 844 }

/** The service tells times in its own zone, which is that of its users. */
const timeZone = 'Asia/Shanghai'
process.env.TZ = timeZone

/** All processes of the tests share what a busy machine has left for them: they wait for each other. */
const patience = {
  testTimeout: 180_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: 50_000 } },
}

export default defineConfig({
  test: {
    // Shows what fails, with all that it logged, and nothing of what passes.
    reporters: 'minimal',
    silent: 'passed-only',
    // Playwright trips over what a frame still tells when the browser has ended it.
    onUnhandledError: ({ message, stack = '' }) =>
      message !== 'Frame has been detached.' || !stack.includes('playwright-core'),
    // Vitest reads this here only. A busy machine takes minutes to start a browser.
    browser: { connectTimeout: 300_000 },
    projects: [
      mergeConfig(appConfig, {
        server: { proxy: serviceProxy(servicePort) },
        test: {
          name: 'app',
          // After the others: side by side, they would only keep each other waiting for the processor.
          sequence: { groupOrder: 1 },
          include: ['src/**/*.test.ts'],
          benchmark: { include: ['src/**/*.bench.ts'] },
          globalSetup: ['src/testing/service.ts', 'src/testing/oddServer.ts'],
          setupFiles: ['src/testing/patience.ts', 'src/testing/freshPhone.ts'],
          ...patience,
          // A busy machine can hold a browser back in the middle of a gesture.
          retry: 1,
          provide: { servicePort },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            fileParallelism: !isBench,
            provider: playwright({
              // A tap that finds nothing says so before its test ends.
              actionTimeout: 50_000,
              persistentContext: isBench && mkdtempSync(join(tmpdir(), 'voxiny-bench-')),
              launchOptions: {
                executablePath: findChromium(),
                args: [
                  '--use-fake-ui-for-media-stream',
                  '--use-fake-device-for-media-stream',
                  '--autoplay-policy=no-user-gesture-required',
                  '--disable-background-networking',
                  '--disable-component-update',
                ],
              },
              contextOptions: {
                hasTouch: true,
                locale: 'en-US',
                timezoneId: timeZone,
                // In a smaller window the phone is scaled, and fingers miss by a part of a pixel.
                viewport: phone,
              },
            }),
            instances: [{ browser: 'chromium', viewport: phone }],
          },
        },
      }),
      {
        test: {
          name: 'node',
          include: ['service/**/*.test.ts', 'scripts/**/*.test.ts'],
          benchmark: { include: ['service/**/*.bench.ts'] },
          environment: 'node',
          setupFiles: 'src/testing/patience.ts',
          ...patience,
        },
      },
      {
        test: {
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          benchmark: { include: ['e2e/**/*.bench.ts'] },
          environment: 'node',
          globalSetup: 'e2e/build.ts',
          ...patience,
          retry: 1,
        },
      },
    ],
  },
})

function freePort(): Promise<number> {
  return new Promise((resolve, reject) => {
    const probe = createServer()
    probe.on('error', reject)
    probe.listen(0, '127.0.0.1', () => {
      const address = probe.address()
      probe.close(() => resolve(typeof address === 'object' && address ? address.port : 0))
    })
  })
}
