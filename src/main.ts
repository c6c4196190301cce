import { createApp } from 'vue'
import { i18n } from '@/common/i18n'
import { pressBackWithEscape } from '@/platform/backPress'
import { showDiskNotices } from '@/platform/diskNotice'
import { dropLostCarets } from '@/platform/keyboard'
import { followMissingPictures } from '@/platform/missingPictures'
import { startReminding } from '@/platform/plugins/ts-calendar'
import App from './App.vue'

showDiskNotices()
dropLostCarets()
followMissingPictures()
pressBackWithEscape()
createApp(App).use(i18n).mount('#app')
setTimeout(startReminding, 2000)
