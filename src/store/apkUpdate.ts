import { reactive } from 'vue'

export const apkUpdateState = reactive<{
  apkDownloadState: 'idle' | 'downloading' | 'complete'
}>({ apkDownloadState: 'idle' })

/** `manual`: the user asked, so "nothing new" is told as well. */
export function checkAppUpdate(_manual: boolean) {}

export function restoreApkDownloadState() {}
