/*
 * Packs its positional arguments into one object for `showToast`, then reports success.
 */
import { showToast, type SystemToast } from '../surfaces/toast'

export function showNativeToast(
  title: string,
  duration: number,
  mask: boolean,
  position: SystemToast['position'],
): { success: boolean } {
  showToast({ title, duration, mask, position })
  return { success: true }
}
