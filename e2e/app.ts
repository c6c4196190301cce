import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type BrowserContextOptions, type LaunchOptions, type Page } from 'playwright'
import { inject } from 'vitest'
import { builtApp } from '../scripts/build.mjs'
import { findChromium } from '../scripts/chromium.mjs'
import { startProgram } from '../service/testing/program.ts'

type OtherPhone = Pick<Options, 'behaviour' | 'storageState'>

interface Options extends BrowserContextOptions {
  /** Another build than the current one. */
  appFolder?: string
  /** Where the browser keeps what pages store; else in memory. */
  profileFolder?: string
  /** What makes Chromium behave as another browser does, from `browsers/`. */
  behaviour?: () => void
  /** More arguments for the browser. */
  browserArguments?: string[]
  /** The phone has passed the first start and opens the home page. */
  startsAgain?: boolean
}

/** In ms, for whatever a page is to show: as long as polls wait. */
const patience = 50_000

export type RunningApp = Awaited<ReturnType<typeof startApp>>

/**
 * The built app, a service with empty data and a phone-sized browser:
 *
 *     const app = await startApp({ startsAgain: true })
 *     const page = await app.openPage()
 *     ...
 *     await app.stop()
 */
export async function startApp({
  appFolder = builtApp,
  profileFolder,
  behaviour,
  browserArguments = [],
  startsAgain,
  ...options
}: Options = {}) {
  const dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-e2e-'))
  const folders = { data: dataFolder, app: appFolder }
  let service = await startProgram(folders)
  const launch: LaunchOptions = {
    executablePath: findChromium(),
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      ...browserArguments,
    ],
    // Phones keep the pages that are left.
    ignoreDefaultArgs: ['--disable-back-forward-cache'],
  }
  const settings: BrowserContextOptions = {
    baseURL: service.address,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'en-US',
    // The browser of the tests would refuse, and the app explain how to change that.
    permissions: ['notifications'],
    storageState: startsAgain ? firstStartAt(service.address) : undefined,
    ...options,
  }
  const startPhone = async () => {
    const started = await (profileFolder
      ? chromium.launchPersistentContext(profileFolder, { ...launch, ...settings })
      : (await chromium.launch(launch)).newContext(settings))
    started.setDefaultTimeout(patience)
    if (behaviour) await started.addInitScript(behaviour)
    return started
  }
  let phone = await startPhone()

  return {
    address: service.address,
    get phone() {
      return phone
    },
    /** What it has stored stays when it has a profile folder. */
    async restartPhone() {
      await phone.close()
      phone = await startPhone()
    },
    /** Of the service. */
    dataFolder,
    /** What the service shows at its terminal, such as the codes that people sign in with. */
    printed: () => service.printed,
    stopService: () => service.stop(),
    async restartService() {
      service = await startProgram(folders, service.port)
    },

    /** Opens the app in a new tab of the same phone. */
    async openPage(path = '/'): Promise<Page> {
      const page = await phone.newPage()
      await page.goto(path)
      return page
    },

    /** Opens the app, or another address, on another phone: by default, that of somebody else. */
    async openOtherPhone(url = '/', its: OtherPhone = {}): Promise<Page> {
      const storageState = its.storageState ?? firstStartAt(service.address)
      const other = await phone.browser()?.newContext({ ...settings, storageState })
      if (!other) throw new Error('the browser has gone')
      other.setDefaultTimeout(patience)
      if (its.behaviour) await other.addInitScript(its.behaviour)
      const page = await other.newPage()
      await page.goto(url)
      return page
    },

    async stop() {
      await phone.close()
      await phone.browser()?.close()
      await service.stop()
      await rm(dataFolder, { recursive: true, force: true })
    },
  }
}

/** The storage of a phone after the first start, for any address of the app. */
export function firstStartAt(origin: string) {
  const { cookies, origins } = inject('firstStart')
  return { cookies, origins: origins.map((stored) => ({ ...stored, origin })) }
}
