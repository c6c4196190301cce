/**
 * Runs before the app, in its page: what it uses has to stand inside. Only what the browser's makers
 * document is played here.
 */
export function chromeOnAndroid() {
  // The phone mutes the microphone of a page out of sight: it hears zeros, and its track knows nothing.
  const { mediaDevices } = navigator
  const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices)
  mediaDevices.getUserMedia = async (wishes) => {
    if (!wishes?.audio) return getUserMedia(wishes)
    const context = new AudioContext()
    const volume = new GainNode(context)
    const heard = new MediaStreamAudioDestinationNode(context)
    const mediaStream = await getUserMedia(wishes)
    new MediaStreamAudioSourceNode(context, { mediaStream }).connect(volume).connect(heard)
    document.addEventListener('visibilitychange', () => {
      volume.gain.value = document.hidden ? 0 : 1
    })
    return heard.stream
  }

  // The share sheet promises to take every file, and refuses all but a few kinds, and large ones. These
  // are the ones that the app may have.
  const types: Partial<Record<string, string>> = {
    csv: 'text/csv',
    flac: 'audio/flac',
    gif: 'image/gif',
    html: 'text/html',
    jpg: 'image/jpeg',
    m4a: 'audio/x-m4a',
    mp3: 'audio/mpeg',
    mp4: 'video/mp4',
    ogg: 'audio/ogg',
    pdf: 'application/pdf',
    png: 'image/png',
    svg: 'image/svg+xml',
    txt: 'text/plain',
    wav: 'audio/wav',
    webp: 'image/webp',
  }
  const isKnown = ({ name, type }: File) => types[name.replace(/^.*\./, '')] === type
  navigator.canShare = () => true
  navigator.share = async ({ files = [] } = {}) => {
    const size = files.reduce((sum, file) => sum + file.size, 0)
    if (size > 50 * 2 ** 20 || !files.every(isKnown)) {
      throw new DOMException('Permission denied', 'NotAllowedError')
    }
    // The user picks the app that keeps files.
    for (const file of files) {
      const link = document.createElement('a')
      Object.assign(link, { href: URL.createObjectURL(file), download: file.name }).click()
    }
  }
}
