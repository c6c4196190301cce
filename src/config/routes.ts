/* oxlint-disable no-restricted-imports -- the pages above this room open only through this table */
import type { PageMeta, PageRoute } from '@/platform/pages/route'

/** Holds for every page whose own flags don't say otherwise. */
const pageStyle = {
  navigationBarTextStyle: 'black',
  navigationBarTitleText: '聞箋錄音',
  navigationBarBackgroundColor: '#F8F8F8',
  backgroundColor: '#F8F8F8',
  pageOrientation: 'none',
} as const

/** Every page that can be opened. Its file is loaded when it is. */
export const routes: readonly PageRoute[] = [
  custom('pages/index/index', () => import('@/pages/index/index.vue'), {
    isEntry: true,
    isQuit: true,
  }),
  custom('pages/recording/index', () => import('@/pages/recording/index.vue')),
  custom('pages/share/index', () => import('@/pages/share/index.vue')),
  custom('pages/notice/notice', () => import('@/pages/notice/notice.vue')),
  custom('pages/detail/index', () => import('@/pages/detail/index.vue')),
  custom('pages/file-preview/index', () => import('@/pages/file-preview/index.vue'), {
    navigationBarBackgroundColor: '#FFFFFF',
  }),
  custom('pages/search/index', () => import('@/pages/search/index.vue')),
  custom('pages/export/index', () => import('@/pages/export/index.vue')),
  custom('pages/language/index', () => import('@/pages/language/index.vue')),
  custom('pages/widget/index', () => import('@/pages/widget/index.vue')),
  custom('pages/login/index', () => import('@/pages/login/index.vue'), { isSeeThrough: true }),
  withBar('pages/keywords/index', () => import('@/pages/keywords/index.vue')),
  withBar('pages/about/about', () => import('@/pages/about/about.vue')),
  withBar(
    'pages/debug/offline-recording-files',
    () => import('@/pages/debug/offline-recording-files.vue'),
  ),
  custom('pages/profile/profile', () => import('@/pages/profile/profile.vue')),
  withBar('pages/about/feedback', () => import('@/pages/about/feedback.vue')),
  withBar('pages/webview/webview', () => import('@/pages/webview/webview.vue')),
  withBar('pages/export/tutorial', () => import('@/pages/export/tutorial.vue')),
  custom('pages/team/join', () => import('@/pages/team/join.vue')),
  custom('pages/team/members', () => import('@/pages/team/members.vue')),
  custom('pages/team/trash', () => import('@/pages/team/trash.vue')),
  custom('pages/team/profile', () => import('@/pages/team/profile.vue')),
  custom('pages/team/settings', () => import('@/pages/team/settings.vue')),
  withBar('pages/setting/setting', () => import('@/pages/setting/setting.vue')),
  custom('pages/setting/integration', () => import('@/pages/setting/integration.vue')),
  custom('pages/setting/recording-config', () => import('@/pages/setting/recording-config.vue')),
  withBar('pages/setting/cancel', () => import('@/pages/setting/cancel.vue')),
  withBar('pages/qa/qa', () => import('@/pages/qa/qa.vue')),
  custom('pages/edit/edit', () => import('@/pages/edit/edit.vue')),
  custom('pages/edit/speaker', () => import('@/pages/edit/speaker.vue')),
  custom('pages/batch/batch', () => import('@/pages/batch/batch.vue')),
  custom('pages/folder/detail', () => import('@/pages/folder/detail.vue')),
  custom('pages/onboarding/index', () => import('@/pages/onboarding/index.vue'), {
    disableSwipeBack: true,
    backgroundColorContent: '#E6EDF9',
  }),
]

/** A page that draws its own header. */
function custom(route: string, load: PageRoute['load'], flags: Partial<PageMeta> = {}): PageRoute {
  // The flags come after `navigationStyle`, so a page could replace even that; none in the table
  // does. What a page passes here also wins over the shared style: the file preview gets "#FFFFFF"
  // for its bar where the others keep "#F8F8F8".
  return pageRoute(route, load, { navigationStyle: 'custom', ...flags })
}

/** A page below the system's navigation bar. */
function withBar(route: string, load: PageRoute['load']): PageRoute {
  // No `navigationStyle` is set here, nor does the shared style have one, so the key is missing
  // from the meta of these pages. They take no flags of their own: one that needs some has to get
  // a further parameter here first.
  return pageRoute(route, load, { navigationBarBackgroundColor: '#fff' })
}

/**
 * Both helpers end here, so a rule for all pages needs only this place. The table above calls them
 * while the module is still loading, which works because function declarations are hoisted. As
 * arrow functions in a `const` below the table they would throw at import, and `pageStyle` has to
 * stay above the table for the same reason.
 */
function pageRoute(route: string, load: PageRoute['load'], flags: Partial<PageMeta>): PageRoute {
  // Later spreads win: shared style, then `disableScroll`, then the page's flags, and `route` last
  // so that no flag can change it. The path gets a leading slash and the route in the meta does
  // not: "pages/login/index" becomes the path "/pages/login/index". `load` is handed on without
  // being called, so that building the table imports no page.
  return { path: `/${route}`, load, meta: { ...pageStyle, disableScroll: true, ...flags, route } }
}
