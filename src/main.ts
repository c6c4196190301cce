/*
 * Starts the app in the browser. Page-wide behaviours are switched on first, then the root
 * component is mounted with its translations, and reminders follow later.
 */
import { createApp } from 'vue'
import { i18n } from '@/common/i18n'
import { followArrowKeys } from '@/platform/arrowKeys'
import { allowClockChanges } from '@/platform/clockChanges'
import { showDiskNotices } from '@/platform/diskNotice'
import { dropLostCarets } from '@/platform/keyboard'
import { markKeyboardUse } from '@/platform/keyboardUse'
import { followMissingPictures } from '@/platform/missingPictures'
import { pressBackWithEscape } from '@/platform/pages/pressBack'
import { startReminding } from '@/platform/plugins/ts-calendar'
import { showShareNotices } from '@/platform/shareNotice'
import { keepFocus } from '@/platform/surfaces/focus'
import { renewReminders } from '@/store/reminderRenewal'
import App from './App.vue'

// These calls stand before the mount, so they have run by the time the first component is set up.
allowClockChanges()
showDiskNotices()
showShareNotices()
dropLostCarets()
followMissingPictures()
pressBackWithEscape()
followArrowKeys()
markKeyboardUse()
keepFocus()
createApp(App).use(i18n).mount('#app')
// Runs two seconds after the mount call, whatever has loaded by then.
setTimeout(() => startReminding(renewReminders), 2000)
