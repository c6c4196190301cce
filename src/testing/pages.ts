import { vi } from 'vitest'
import { createApp, type Component } from 'vue'
import { openPages } from '@/platform/pages/pages'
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
