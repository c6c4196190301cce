import { twoDigits } from '../time'

/** Hours, minutes and seconds, always all three: "00:45:10". */
export function formatClockDuration(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0
  const parts = [whole / 3600, (whole % 3600) / 60, whole % 60]
  return parts.map((part) => twoDigits(Math.floor(part))).join(':')
}
