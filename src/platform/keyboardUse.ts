const keys = /^(Tab|Escape|Arrow.+)$/

/**
 * Marks the document while somebody moves about by keys: then it shows where the focus is. To a
 * browser, whoever has typed a text does so too, also on glass.
 */
export function markKeyboardUse() {
  const { dataset } = document.documentElement
  const mark = ({ key }: KeyboardEvent) => keys.test(key) && (dataset.keys = '')
  document.addEventListener('keydown', mark, true)
  document.addEventListener('pointerdown', () => delete dataset.keys, true)
}
