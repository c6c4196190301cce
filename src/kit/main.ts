import { createApp } from 'vue'
import { i18n } from '@/common/i18n'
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

createApp(PageStack, { routes: [kitPage], appName: 'Kit' })
  .use(i18n)
  .mount('#app')
