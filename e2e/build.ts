import type { BrowserContext } from 'playwright'
import type { TestProject } from 'vitest/node'
import { buildWhenChanged } from '../scripts/build.mjs'
import { startApp } from './app.ts'
import { passFirstStart } from './firstStart.ts'

declare module 'vitest' {
  export interface ProvidedContext {
    /** What a phone has stored once it has passed the first start. */
    firstStart: Awaited<ReturnType<BrowserContext['storageState']>>
  }
}

/** Runs once before the tests of this folder: all of them open the built app, and most start again. */
export async function setup(project: TestProject) {
  await buildWhenChanged()
  const app = await startApp()
  await passFirstStart(await app.openPage())
  project.provide('firstStart', await app.phone.storageState({ indexedDB: true }))
  await app.stop()
}
