/**
 * Runs before the app, in its page: what it uses has to stand inside. Only what the browser's makers
 * document is played here.
 */
export function chromeOnAndroid() {
  // The share sheet promises to take every file, and refuses most kinds and all large ones.
  const shared =
    /\.(avif|bmp|csv|flac|gif|jpe?g|m4a|m4v|mp3|mp4|mpe?g|og[agmv]|opus|pdf|png|svg|txt|wav|web[mp])$/i
  navigator.canShare = () => true
  navigator.share = async ({ files = [] } = {}) => {
    const size = files.reduce((sum, file) => sum + file.size, 0)
    if (size > 50 * 2 ** 20 || files.some(({ name }) => !shared.test(name))) {
      throw new DOMException('Permission denied', 'NotAllowedError')
    }
  }
}
