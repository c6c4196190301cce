import { onNetworkChange } from './network'

/**
 * A picture that could not be loaded leaves its place empty, where browsers draw a torn sheet of paper.
 * With the network, it comes.
 */
export function followMissingPictures() {
  const note = ({ type, target }: Event) => {
    if (target instanceof HTMLImageElement) {
      target.toggleAttribute('data-missing', type === 'error')
    }
  }
  document.addEventListener('error', note, true)
  document.addEventListener('load', note, true)
  onNetworkChange(({ isConnected }) => {
    if (!isConnected) return
    for (const picture of document.querySelectorAll<HTMLImageElement>('img[data-missing]')) {
      picture.src += ''
    }
  })
}
