/*
 * Turns the source of a record into a label by way of a table of translation keys. An empty source
 * gives "", and one outside the table a plain "other".
 */
import { translate } from '../i18n'
import type { RecordingSource } from '../types/recording'

const labels = {
  recording: 'components.recordItem.source.recording',
  upload: 'components.recordItem.source.upload',
  share_upload: 'components.recordItem.source.shareUpload',
  recorder_upload: 'components.recordItem.source.recorderUpload',
  network: 'components.recordItem.source.network',
  example: 'components.recordItem.source.example',
} as const

/** Where a record came from, for the user to read. */
export function recordItemSourceLabel(source: RecordingSource): string {
  if (!source) return ''
  return isKnown(source) ? translate(labels[source]) : 'other'
}

/**
 * Only own keys count: `in` would also accept "constructor".
 */
function isKnown(source: string): source is keyof typeof labels {
  return Object.hasOwn(labels, source)
}
