const groups = '[role=menu], [role=tablist], [role=radiogroup]'
const members = '[role^=menuitem], [role=tab], [role=radio]'
const steps = new Map([
  ['ArrowDown', 1],
  ['ArrowRight', 1],
  ['ArrowUp', -1],
  ['ArrowLeft', -1],
])

/** Arrow keys lead round the entries of a menu, tabs and choices. The tab key doesn't leave a menu. */
export function followArrowKeys() {
  document.addEventListener('keydown', (event) => {
    const { activeElement: focused } = document
    // Just opened, a menu has the focus itself, or the sheet around it has.
    const group = focused?.closest(groups) ?? focused?.querySelector('[role=dialog] [role=menu]')
    const isTab = group?.role === 'menu' && event.key === 'Tab'
    const step = isTab ? (event.shiftKey ? -1 : 1) : steps.get(event.key)
    if (!group || !step || !focused?.matches(`${members}, [tabindex='-1']`)) return

    const all = [...group.querySelectorAll<HTMLElement>(members)]
    const at = all.findIndex((member) => member === focused)
    const next = at < 0 && step < 0 ? -1 : (at + step) % all.length
    all.at(next)?.focus()
    event.preventDefault()
  })
}
