export interface StreamEvent {
  /** The event's name; "message" when it has none. */
  type: string
  data: string
  /** "" when the event itself carries none: it is not a repetition of the one before. */
  lastEventId: string
}

/** Takes the text of a stream in pieces that end anywhere, and calls back for each whole event. */
export function eventReader(onEvent: (event: StreamEvent) => void): (text: string) => void {
  let line = ''
  let hasJustReturned = false
  let type = ''
  let lastEventId = ''
  let data: string[] = []

  return (text) => {
    // The second half of a line end that was cut in two.
    const rest = hasJustReturned ? text.replace(/^\n/, '') : text
    if (text) hasJustReturned = text.endsWith('\r')
    const [end = '', ...lines] = rest.split(/\r\n|[\r\n]/)
    line += end
    for (const next of lines) {
      readLine()
      line = next
    }
  }

  function readLine() {
    if (!line) return endEvent()
    const [, field, value = ''] = /^([^:]*)(?:: ?(.*))?$/s.exec(line) ?? []
    if (field === 'data') data.push(value)
    if (field === 'event') type = value
    if (field === 'id') lastEventId = value
  }

  function endEvent() {
    if (data.length) onEvent({ type: type || 'message', data: data.join('\n'), lastEventId })
    type = ''
    lastEventId = ''
    data = []
  }
}
