import { ref, shallowReactive } from 'vue'

/** How far the transfer of a record is. */
export interface UploadProgress {
  /** In percent. */
  process: number
  status: 'upload' | 'download' | 'error' | 'waiting'
}

/** By the id of the record. It lies over what the record itself says. */
export const uploadProgressMap = shallowReactive(new Map<number, UploadProgress>())

/** Grows with every change of the map. */
export const uploadProgressVersion = ref(0)

export function setUploadProgress(id: number, process: number, status: UploadProgress['status']) {
  const known = uploadProgressMap.get(id)
  if (known?.process === process && known.status === status) return
  uploadProgressMap.set(id, { process, status })
  uploadProgressVersion.value++
}

export function clearUploadProgress(id: number) {
  if (uploadProgressMap.delete(id)) uploadProgressVersion.value++
}

/** The records that are on their way to the service. */
export const uploadingRecordIds = new Set<number>()

/** The records of recordings that are still being saved: they don't have everything yet. */
export const savingRecordIds = new Set<number>()

/** The records whose linked media is on its way to the phone. */
export const activeDownloadIds = new Set<number>()

export function isDownloadActive(id: number): boolean {
  return activeDownloadIds.has(id)
}

export function forgetActiveDownload(id: number) {
  activeDownloadIds.delete(id)
}
