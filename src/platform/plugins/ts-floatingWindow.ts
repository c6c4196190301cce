import { h, shallowRef } from 'vue'
import { closePages, openPages } from '../pages/pages'
import FloatingSubtitle from '../surfaces/FloatingSubtitle.vue'
import { openNote, type SystemSurface } from '../surfaces/systemLayer'

// A browser lets no app draw over others: the window floats over the pages of this one.

const content = shallowRef({
  primary: '',
  secondary: '',
  icons: { fontSize: '', back: '', close: '' },
})
let shown: SystemSurface | undefined
/** How many pages were open when the user opened it. */
let pagesBelow = 0

export const checkOverlayPermission = () => true
export function requestOverlayPermission() {}

/** An open window keeps its place and size. */
export function show(
  primary: string,
  isBilingual: boolean,
  secondary: string,
  _isLaidOutAgain: boolean,
  fontSize: string,
  back: string,
  close: string,
): boolean {
  const icons = { fontSize, back, close }
  content.value = { primary, secondary: isBilingual ? secondary : '', icons }
  if (shown) return true
  pagesBelow = openPages().length
  const pagesAbove = () => openPages().length - pagesBelow
  shown = openNote(() =>
    h(FloatingSubtitle, {
      ...content.value,
      canGoBack: pagesAbove() > 0,
      onBack: () => closePages(pagesAbove()),
      onClose: hide,
    }),
  )
  return true
}

export function hide(): boolean {
  shown?.close()
  shown = undefined
  return true
}

export function updateText(primary: string, secondary: string | null) {
  content.value = { ...content.value, primary, secondary: secondary ?? '' }
}

export const isShowing = () => shown !== undefined
