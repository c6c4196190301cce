/** As phones name them, by the extension that the app knows. */
const typesByExtension = {
  mp3: ['audio/mpeg', 'audio/mp3'],
  m4a: ['audio/mp4', 'audio/m4a', 'audio/x-m4a', 'audio/mp4a-latm'],
  wav: ['audio/wav', 'audio/x-wav', 'audio/wave', 'audio/vnd.wave'],
  aac: ['audio/aac', 'audio/x-aac', 'audio/aac-adts'],
  ogg: ['audio/ogg', 'application/ogg'],
  opus: ['audio/opus'],
  amr: ['audio/amr', 'audio/amr-wb'],
  flac: ['audio/flac', 'audio/x-flac'],
  wma: ['audio/x-ms-wma'],
  mp4: ['video/mp4'],
  m4v: ['video/x-m4v'],
  mov: ['video/quicktime'],
  mkv: ['video/x-matroska', 'audio/x-matroska'],
  webm: ['video/webm', 'audio/webm'],
  wmv: ['video/x-ms-wmv'],
}

/** Some apps share "Voice 12" and tell its type apart: the name gets the extension that it lacks. */
export function withExtension(name: string, type: string): string {
  const ending = name.replace(/^.*\./s, '').toLowerCase()
  if (ending !== name.toLowerCase() && Object.hasOwn(typesByExtension, ending)) return name
  const found = Object.entries(typesByExtension).find(([, types]) =>
    types.includes(type.toLowerCase()),
  )
  return found ? `${name}.${found[0]}` : name
}
