import { showCancellable } from '@/platform/surfaces/loading'
import { currentLocale } from '../i18n'
import { selectTeamAccessShortTexts } from './teamAccessTexts'

/** In ms. Who waits longer sees what for, and need not go on waiting. */
const patience = 500

/** All who wait share one sign. */
const waiting = new Set<() => void>()
let hideSign: (() => void) | undefined

/** Rejects as the check does. False when the user didn't want to wait for it any longer. */
export function unlessGivenUp(check: Promise<unknown>): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const giveUp = () => resolve(false)
    const timer = setTimeout(() => {
      waiting.add(giveUp)
      hideSign ??= showCancellable(selectTeamAccessShortTexts(currentLocale()).checking, giveAllUp)
    }, patience)

    const end = () => {
      clearTimeout(timer)
      waiting.delete(giveUp)
      if (!waiting.size) hide()
    }
    check.finally(end).then(() => resolve(true), reject)
  })
}

function giveAllUp() {
  for (const giveUp of waiting) giveUp()
  waiting.clear()
  hide()
}

function hide() {
  hideSign?.()
  hideSign = undefined
}
