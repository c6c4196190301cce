import { peekLaunchLink, takeLinkFromAddress } from '../launchLink'
import { offerLink } from '../start/offerLink'

/**
 * The browser's history has an entry for each open page above a spare one, so there is always
 * something to go back from: that is the phone's back press. An entry knows its place and nothing
 * of its page.
 */

/** Where the browser is. */
let place = 0
/** The place of the spare entry. */
let spare = 0
let pageCount = 0
/** Until then the browser stays at the spare entry: it would skip what an app adds by itself. */
let isTouched = false
/** Set while the browser is on its way, which takes it a moment. */
let destination: number | undefined
/** In ms. Two quick presses can make the browser drop the move, as can the question whether to leave. */
const longestMove = 1000
let moveTimer = 0

/** Where it has just come from: the entries up to there still exist. */
let lastPlace = 0

/**
 * Each move back by the user is one press, however many entries it passes: some browsers skip those at
 * which nobody has touched the page.
 */
export function mirrorInHistory(goneBack: (isSwipe: boolean) => void) {
  history.scrollRestoration = 'manual'
  // After a reload the browser is where it was, while the app starts anew.
  place = placeOfEntry() ?? 0
  offerLinkInAddress()
  history.replaceState({ place }, '', location.pathname)

  addEventListener('popstate', ({ hasUAVisualTransition: isSwipe }) => {
    lastPlace = place
    place = placeOfEntry() ?? adoptEntry()
    const isOwnMove = place === destination
    destination = undefined
    if (place < lastPlace && !isOwnMove) goneBack(isSwipe)
    settle()
    lastPlace = 0
  })
  settle()
  addEventListener('click', stockUp, true)
  // Who has let a link in has touched the page before the app was there.
  if (peekLaunchLink()) stockUp()
}

/** Takes the browser to the entry of the top page, now or after the move that it is making. */
export function keepHistoryAt(count: number) {
  pageCount = count
  settle()
}

/**
 * Ends the app. The next page gets the spare entry, and hears how many the app has below it from an
 * earlier life, so that back leads out of all.
 */
export function leaveFor(nextPage: (entriesBelow: number) => string) {
  // Firefox replaces the wrong entry while it still tells of a move.
  const leave = () => setTimeout(() => location.replace(nextPage(spare)))
  keepHistoryAt(0)
  if (place === spare) return void leave()
  addEventListener('popstate', leave, { once: true })
  setTimeout(leave, 300)
}

function settle(isRepeated = false) {
  const target = isTouched ? spare + pageCount : spare
  if (destination !== undefined || place === target) return
  const distance = target - place
  const entry = entryAt(distance)
  if (!entry && target > Math.max(place, lastPlace)) return pushUpTo(target)
  destination = target
  // Firefox takes no second way to an entry as long as it believes itself on the first.
  if (entry && !isRepeated) void go(entry)
  else history.go(distance)
  clearTimeout(moveTimer)
  // Only who is still on the way up can be asked. A move down that is late, and made twice, would close
  // a page.
  if (distance > 0) moveTimer = setTimeout(() => repeatMove(target), longestMove)
}

function repeatMove(target: number) {
  if (destination !== target) return
  destination = undefined
  lastPlace = target
  settle(true)
  lastPlace = 0
}

/**
 * When an app adds entries without being touched, the back button skips all that it has and leaves
 * it. So the first touch makes them for the pages to come, also for those that open by themselves.
 */
function stockUp() {
  if (destination !== undefined) return
  removeEventListener('click', stockUp, true)
  isTouched = true
  pushUpTo(spare + 10)
  settle()
}

function pushUpTo(top: number) {
  while (place < top) history.pushState({ place: ++place }, '')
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
async function go({ key }: NavigationHistoryEntry) {
  const { committed, finished } = navigation.traverseTo(key)
  const [move] = await Promise.allSettled([committed, finished])
  if (move.status === 'fulfilled') return
  // In a tab that Chrome has restored, the other entries would load the app anew. Else a move of the
  // user's has overtaken this one, and the "popstate" of theirs sees to the rest.
  if (move.reason.name === 'InvalidStateError') startHere()
}

function startHere() {
  spare = place
  destination = undefined
  settle()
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
