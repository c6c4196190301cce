export type UploadReason = 'launch' | 'check' | 'refresh' | 'overview'

/** Starts the uploads that wait in the local record list. */
export function checkLocalUpload(_reason: UploadReason) {}
