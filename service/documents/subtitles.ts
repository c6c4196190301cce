/** A line of text under a film. Times are milliseconds from its start. */
export interface Subtitle {
  begin: number
  end: number
  lines: string[]
}

/** An SRT file. */
export function writeSubtitles(subtitles: Subtitle[]) {
  return subtitles
    .map(({ begin, end, lines }, index) => {
      // An empty line would end the subtitle.
      const text = lines.flatMap((line) => line.split('\n').flatMap((part) => part.trim() || []))
      return `${index + 1}\n${time(begin)} --> ${time(Math.max(begin + 1, end))}\n${text.join('\n')}\n`
    })
    .join('\n')
}

function time(milliseconds: number) {
  const whole = Math.max(0, Math.round(milliseconds))
  const seconds = Math.floor(whole / 1000)
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
  const clock = parts.map((part) => String(part).padStart(2, '0')).join(':')
  return `${clock},${String(whole % 1000).padStart(3, '0')}`
}
