/*
 * Shows a changing text on a screen either step by step or whole, at once or after a short wait.
 * `takeText` chooses the way for each new input. `revealed` is the shown beginning of `target`,
 * and a step lengthens it until both are equal. The two timers never run together, as each way
 * stops the other's. After `pause`, `takeText` has to be called for the reveal to go on.
 */
import { withoutOpenMarks } from './openMarks'
import { nextRevealEnd, replacedRevealEnd } from './revealPace'

interface PacedText {
  text: string
  /** More of it is on its way. */
  streaming: boolean
  streamReveal: boolean
  /**
   * A reveal needs this and `streamReveal`; without a reveal, this makes quick changes wait.
   */
  animateReveal: boolean
  aiModel: boolean
}

interface PacedScreen {
  /** Whether it takes texts now. */
  isInUse: () => boolean
  /** Undefined as long as nothing is drawn. */
  shownText: () => string | undefined
  show: (text: string) => void
  clear: () => void
  /** More of the text is known than shown; told on a change only. */
  revealing: (isRevealing: boolean) => void
}

const revealPause = 100

/** Decides when a screen shows how much of a text that changes and grows. */
export function textPace(input: () => PacedText, screen: PacedScreen) {
  let target = ''
  let revealed = ''
  let isRevealMode = false
  let isRevealing = false
  let revealTimer = 0
  let waitingText: string | undefined
  let waitingTimer = 0

  const isHidden = () => revealed.length < target.length
  const goesOn = () => isHidden() || input().streaming
  // An open mark may still be closed by what follows, so it is held back until nothing more comes.
  const settledPart = (text: string) => (goesOn() ? withoutOpenMarks(text) : text)

  function takeText() {
    if (!screen.isInUse()) return
    const { text, streaming, streamReveal, animateReveal } = input()
    // A reveal that has begun goes on after streaming ends, or the hidden rest would appear at a
    // stroke.
    const isGrowing = streaming || isRevealMode
    if (text && streamReveal && animateReveal && isGrowing) revealTowards(text)
    else showWhole(text)
  }

  function revealTowards(text: string) {
    dropWaiting()
    isRevealMode = true
    target = text
    const isReplaced = !text.startsWith(revealed)
    // Ten shown letters of the old text become ten of the new one, so the length on screen hardly
    // jumps.
    if (isReplaced) revealed = text.slice(0, replacedRevealEnd(text, revealed.length))
    tellRevealing(isReplaced || isHidden())
    // A step that is already due isn't brought forward, so frequent texts don't quicken the pace.
    if (!revealTimer) revealStep()
  }

  function revealStep() {
    revealTimer = 0
    if (!screen.isInUse()) return
    revealed = target.slice(0, nextRevealEnd(target, revealed.length))
    screen.show(settledPart(revealed))
    tellRevealing(isHidden())
    if (isHidden()) revealTimer = setTimeout(revealStep, revealPause)
  }

  function showWhole(text: string) {
    stopRevealing()
    isRevealMode = false
    target = text
    revealed = text
    tellRevealing(false)
    if (input().animateReveal) showSoon(text)
    else {
      dropWaiting()
      screen.show(settledPart(text))
    }
  }

  /** Texts that follow each other quickly are drawn once. */
  function showSoon(text: string) {
    // The same text again must not restart its own wait.
    if (text === waitingText) return
    dropWaiting()
    const shown = screen.shownText()
    if (text === shown) return
    if (!text) screen.clear()
    else if (shown === undefined) screen.show(text)
    else {
      waitingText = text
      waitingTimer = setTimeout(showWaiting, input().aiModel ? 100 : 40)
    }
  }

  function showWaiting() {
    const text = waitingText
    waitingText = undefined
    // The input may have changed during the wait, and an outdated text isn't drawn.
    if (text !== undefined && text === input().text) screen.show(text)
  }

  /** Draws again what is shown, in another look. */
  function showAgain() {
    dropWaiting()
    if (screen.isInUse()) screen.show(settledPart(isRevealMode ? revealed : input().text))
  }

  function pause() {
    stopRevealing()
    dropWaiting()
  }

  function end() {
    pause()
    tellRevealing(false)
  }

  function stopRevealing() {
    clearTimeout(revealTimer)
    // Zero means that no step is due, which `revealTowards` relies on to start again.
    revealTimer = 0
  }

  function dropWaiting() {
    clearTimeout(waitingTimer)
    waitingText = undefined
  }

  function tellRevealing(now: boolean) {
    if (now !== isRevealing) screen.revealing(now)
    isRevealing = now
  }

  return { takeText, showAgain, pause, end }
}
