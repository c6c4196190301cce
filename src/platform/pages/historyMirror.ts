import { takeLinkFromAddress } from '../launchLink'
import { offerLink } from '../start/offerLink'

/**
 * The browser's history has an entry for each open page above a spare one, so there is always
 * something to go back from: that is the phone's back press. An entry knows its place and nothing
 * of its page.
 */

/** Where the browser is: 0 at the spare entry. */
let place = 0
let wantedPlace = 0
/** Set while the browser is on its way, which takes it a moment. */
let destination: number | undefined

export function mirrorInHistory(goneBack: (entries: number, isSwipe: boolean) => void) {
  history.scrollRestoration = 'manual'
  // After a reload the browser is where it was, while the app starts anew.
  place = placeOfEntry() ?? 0
  offerLinkInAddress()
  history.replaceState({ place }, '', location.pathname)

  addEventListener('popstate', ({ hasUAVisualTransition: isSwipe }) => {
    const from = place
    place = placeOfEntry() ?? adoptEntry()
    const isOwnMove = place === destination
    destination = undefined
    if (place < from && !isOwnMove) goneBack(from - place, isSwipe)
    settle()
  })
  addEventListener('click', stockUp, { once: true, capture: true })
}

/** Takes the browser to the entry of the top page, now or after the move that it is making. */
export function keepHistoryAt(pageCount: number) {
  wantedPlace = pageCount
  settle()
}

/** Ends the app. The next document gets the spare entry, so that back leads out of it. */
export function leaveFor(url: string) {
  const leave = () => location.replace(url)
  keepHistoryAt(0)
  if (place === 0) return leave()
  addEventListener('popstate', leave, { once: true })
  setTimeout(leave, 300)
}

function settle() {
  if (destination !== undefined || place === wantedPlace) return
  const distance = wantedPlace - place
  const entry = entryAt(distance)
  if (distance > 0 && !entry) {
    while (place < wantedPlace) history.pushState({ place: ++place }, '')
    return
  }
  destination = wantedPlace
  if (entry) go(entry)
  else history.go(distance)
}

/**
 * When an app adds entries without being touched, the back button skips all that it has and leaves
 * it. So the first touch makes them for the pages to come, also for those that open by themselves.
 */
function stockUp() {
  if (destination !== undefined) return
  while (place < 10) history.pushState({ place: ++place }, '')
  settle()
}

/** An entry of this document that is already there. */
function entryAt(distance: number): NavigationHistoryEntry | undefined {
  // Older browsers have no list of entries.
  const { navigation } = window as Partial<Window>
  const index = (navigation?.currentEntry?.index ?? 0) + distance
  const entry = navigation?.entries()[index]
  return entry?.sameDocument ? entry : undefined
}

/** `history.go` would also count the entries that embedded pages have added. */
function go({ key }: NavigationHistoryEntry) {
  const { committed, finished } = navigation.traverseTo(key)
  // A move of the user's may overtake this one; the "popstate" of theirs sees to the rest.
  void Promise.allSettled([committed, finished])
}

function placeOfEntry(): number | undefined {
  const known: unknown = history.state?.place
  return typeof known === 'number' ? known : undefined
}

/** An address with "#", typed or followed, has added an entry above the current one. */
function adoptEntry(): number {
  offerLinkInAddress()
  history.replaceState({ place: place + 1 }, '', location.pathname)
  return place + 1
}

function offerLinkInAddress() {
  const link = takeLinkFromAddress()
  if (link) void offerLink(link)
}
