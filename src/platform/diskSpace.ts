import { asFailure } from './failure'
import { logFor } from './log'

const { error } = logFor('platform/diskSpace')

/** A write that did not reach the disk: the user must learn of it, or a recording is lost in silence. */
export function reportFullDisk(reason: unknown) {
  error('the disk refused a write:', asFailure(reason).errMsg)
}
