/** Milliseconds from the start of a recording as "04:05" or "01:04:05". */
export function clockText(time: number) {
  const seconds = Math.floor(time / 1000)
  const hours = Math.floor(seconds / 3600)
  const parts = [Math.floor(seconds / 60) % 60, seconds % 60]
  const shown = hours > 0 ? [hours, ...parts] : parts
  return shown.map((part) => String(part).padStart(2, '0')).join(':')
}
