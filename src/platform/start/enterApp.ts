import { closedPage } from '../closedPage'
import { takeLinkFromAddress } from '../launchLink'
import { appElsewhere, becomeApp, takeOver, type AppElsewhere } from '../singleCopy'
import { glanceAtStorage } from '../storage'
import * as notes from './startNotes'
import { openStartScreen, type StartScreen } from './startScreen'

const lookAgainAfter = 500
/** A tab that hasn't given way by then is frozen, or asks its own user whether to leave. */
const takeOverPatience = 3000

/**
 * Resolves once this tab is the app; nothing of the app may load before. Answers the link that opened
 * the page, or "". Who doesn't want to follow the link goes back to where it was.
 */
export async function enterApp(): Promise<string> {
  const link = takeLinkFromAddress()
  const isApp = await becomeApp()
  if (isApp && !link) return ''

  await Promise.race([glanceAtStorage(), pause(lookAgainAfter)])
  const screen = openStartScreen()
  const admitted = isApp ? await askToOpen(screen, link) : await askToGoOnHere(screen, link)
  screen.close()
  return admitted
}

async function askToOpen(screen: StartScreen, link: string) {
  for (;;) {
    const answer = await Promise.race([screen.show(notes.openLink), pause(lookAgainAfter)])
    if (answer === false) await leave()
    if (answer) return link
    link = takeLinkFromAddress() || link
  }
}

/** Follows what the app does in the other tab until it can go on here. */
async function askToGoOnHere(screen: StartScreen, link: string): Promise<string> {
  let isLinkDeclined = false
  let timesClosed = 0
  for (;;) {
    const elsewhere = await appElsewhere()
    link = takeLinkFromAddress() || link
    if (elsewhere !== 'recording') isLinkDeclined = false
    else if (link) {
      isLinkDeclined = true
      link = ''
    }
    // Closed only once in a row, the other tab may be reloading.
    timesClosed = elsewhere === 'closed' ? timesClosed + 1 : 0
    const isLeftToUs = timesClosed > 1
    const isInFront = document.visibilityState === 'visible'
    if (isLeftToUs && isInFront && !link && (await becomeApp())) return ''

    const note = isLeftToUs && link ? notes.openLink : noteFor(elsewhere, link, isLinkDeclined)
    const answer = await Promise.race([screen.show(note), pause(lookAgainAfter)])
    if (answer === false) await leave()
    if (answer && (await goOnHere(screen))) return link
  }
}

function leave(): Promise<never> {
  location.replace(closedPage())
  return new Promise(() => {})
}

function noteFor(elsewhere: AppElsewhere, link: string, isLinkDeclined: boolean) {
  if (elsewhere === 'recording') return isLinkDeclined ? notes.linkDeclined : notes.recording
  return link ? notes.openLinkHere : notes.useHere
}

async function goOnHere(screen: StartScreen) {
  const silence = setTimeout(() => screen.show(notes.otherTabSilent), takeOverPatience)
  const isApp = await takeOver()
  clearTimeout(silence)
  return isApp
}

/** Ends early when the address changes, which may have brought a link. */
function pause(duration: number): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer)
      removeEventListener('hashchange', end)
      resolve()
    }
    const timer = setTimeout(end, duration)
    addEventListener('hashchange', end)
  })
}
