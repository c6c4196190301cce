import { createApp } from 'vue'
import { i18n } from '@/common/i18n'
import { personalWorkspaceTheme, themeCssVariables } from '@/common/workspaceTheme'
import PageStack from '@/platform/pages/PageStack.vue'
import type { PageRoute } from '@/platform/pages/route'

/** A page like any other: popups lie in it, and the browser's back button is its back press. */
const kitPage: PageRoute = {
  path: '/kit',
  load: () => import('./KitPage.vue'),
  meta: {
    route: 'kit',
    isEntry: true,
    isQuit: true,
    disableScroll: true,
    navigationStyle: 'custom',
  },
}

const style = themeCssVariables(personalWorkspaceTheme)
createApp(PageStack, { routes: [kitPage], appName: 'Kit', style })
  .use(i18n)
  .mount('#app')
