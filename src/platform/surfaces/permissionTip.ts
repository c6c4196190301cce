import { h } from 'vue'
import PermissionTip from './PermissionTip.vue'
import { openNote, type SystemSurface } from './systemLayer'

let tip: SystemSurface | undefined

/** Explains above the page why the browser asks for a permission just now. */
export function showPermissionRequestTip(title: string, body: string) {
  tip?.close()
  tip = openNote(() => h(PermissionTip, { title, body }))
}

/** Harmless when none shows. */
export function hidePermissionRequestTip() {
  tip?.close()
  tip = undefined
}
