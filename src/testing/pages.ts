import { afterEach, beforeEach, vi } from 'vitest'
import { createApp, type Component } from 'vue'
import { pressBackOnSurfaces } from '@/platform/backPress'
import { dropOpenings } from '@/platform/pages/opening'
import { closePages, openPages } from '@/platform/pages/pages'
import PageStack from '@/platform/pages/PageStack.vue'
import type { PageMeta, PageRoute } from '@/platform/pages/route'

/** Runs the page stack for the tests of a file; one of the pages is the entry. */
export async function startPages(routes: readonly PageRoute[]) {
  const host = document.createElement('div')
  document.body.append(host)
  createApp(PageStack, { routes, appName: 'Tests' }).mount(host)
  await vi.waitUntil(() => openPages().length > 0)
}

export function pageOf(path: string, page: Component, flags: Partial<PageMeta> = {}): PageRoute {
  return {
    path,
    load: async () => ({ default: page }),
    meta: { route: path.slice(1), navigationStyle: 'custom', ...flags },
  }
}

let pagesBefore = 0
beforeEach(() => void (pagesBefore = openPages().length))

/** A test that fails leaves nothing open: neither for the next one nor for its own second try. */
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return
  // The first button cancels, or is the only one: no back press takes that away.
  const dialogs = document.querySelectorAll('.dialog-mask')
  for (const dialog of dialogs) dialog.querySelector('button')?.click()
  for (let presses = 0; presses < 9 && pressBackOnSurfaces(); presses++);
  dropOpenings()
  await closePages(openPages().length - pagesBefore)
})
