import { shallowReactive } from 'vue'

/** The open sheets of all pages, the front one last. */
const sheets = shallowReactive<HTMLElement[]>([])
const outOfReach = new Set<HTMLElement>()

export function isSheetOpen(): boolean {
  return sheets.length > 0
}

/** Whether it is seen, and neither a sheet nor a page lies over it. */
export const isInFrontOfAll = (element: HTMLElement) =>
  element.checkVisibility() && !element.closest('[inert]')

/** Nothing that a page shows behind its front sheet can be touched or focused, until the answer is called. */
export function coverPageWith(sheet: HTMLElement): () => void {
  sheets.push(sheet)
  keepReachInFront()
  return () => {
    sheets.splice(sheets.indexOf(sheet), 1)
    keepReachInFront()
  }
}

function keepReachInFront() {
  for (const element of outOfReach) element.inert = false
  outOfReach.clear()
  for (const sheet of sheets) {
    if (isInFront(sheet)) pathInPage(sheet).forEach(shutOutSiblings)
  }
}

const isInFront = (sheet: HTMLElement) =>
  sheet === sheets.findLast((other) => other.parentElement === sheet.parentElement)

/** The sheet and what it lies in, up to the page with its title bar. */
function pathInPage(sheet: HTMLElement): HTMLElement[] {
  const page = sheet.closest<HTMLElement>('[data-page]')
  return page && sheet.parentElement ? [sheet, sheet.parentElement, page] : [sheet]
}

function shutOutSiblings(front: HTMLElement) {
  for (const element of front.parentElement?.children ?? []) {
    // What is out of reach for a reason of its own stays so afterwards.
    if (element === front || !(element instanceof HTMLElement) || element.inert) continue
    element.inert = true
    outOfReach.add(element)
  }
}
