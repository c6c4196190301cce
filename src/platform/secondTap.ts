/**
 * For whatever opens or closes a page or a surface. A double tap on its button means one tap: the
 * second half would press whatever lies there now.
 */
export function ignoreSecondTap() {
  addEventListener('click', lookForSecondTap, true)
}

function lookForSecondTap(event: MouseEvent) {
  const isFromFinger = event.detail > 0
  if (!isFromFinger) return
  if (event.detail === 1) return removeEventListener('click', lookForSecondTap, true)
  event.preventDefault()
  event.stopPropagation()
}
