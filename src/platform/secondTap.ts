/**
 * For whatever opens or closes a page or a surface. A double tap on its button means one tap: the
 * second half would press whatever lies there now.
 */
export function ignoreSecondTap() {
  addEventListener('click', lookForSecondTap, true)
}

function lookForSecondTap(event: MouseEvent) {
  if (event.detail < 2) return removeEventListener('click', lookForSecondTap, true)
  event.preventDefault()
  event.stopPropagation()
}
