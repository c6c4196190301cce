import { h, ref, render, type VNode } from 'vue'
import { takeBackPress } from '../backPress'
import { ignoreSecondTap } from '../secondTap'
import { systemLocale } from '../systemTexts'
import { moveFocusTo } from './focus'
import { ignoreOpeningTap } from './openingTap'
import SurfaceFade from './SurfaceFade.vue'

export interface SystemSurface {
  /** Harmless when it closed before. */
  close: () => void
}

/** The open modals, the front one last. */
const modals: HTMLElement[] = []

/** Opens a surface that must be answered first: nothing behind it can be touched or focused. */
export function openModal(draw: () => VNode, pressBack: () => void): SystemSurface {
  const { host, leave } = drawOverPages('system-modal', draw)
  ignoreOpeningTap(host)
  ignoreSecondTap()
  const returnFocus = moveFocusTo(host.querySelector<HTMLElement>('[role=dialog]') ?? host)
  const releaseBackPress = takeBackPress(() => {
    pressBack()
    return true
  })
  modals.push(host)
  keepReachInFront()

  return {
    close() {
      const at = modals.indexOf(host)
      if (at < 0) return
      modals.splice(at, 1)
      keepReachInFront()
      ignoreSecondTap()
      releaseBackPress()
      returnFocus()
      leave()
    },
  }
}

/** Opens a surface that only tells something. It lies over the modals. */
export function openNote(draw: () => VNode): SystemSurface {
  return { close: drawOverPages('system-note', draw).leave }
}

/** Fades a surface in; it follows what `draw` reads. Pages come and go below it. */
function drawOverPages(layer: 'system-modal' | 'system-note', draw: () => VNode) {
  const host = document.createElement('div')
  host.className = layer
  // The phone may speak before the app has a language.
  host.lang = systemLocale()
  document.body.append(host)

  const isShown = ref(true)
  const remove = () => {
    render(null, host)
    host.remove()
  }
  const Surface = () => h(SurfaceFade, { isShown: isShown.value, onLeft: remove }, draw)
  render(h(Surface), host)

  return { host, leave: () => void (isShown.value = false) }
}

function keepReachInFront() {
  const front = modals.at(-1)
  for (const element of document.body.children) {
    if (!(element instanceof HTMLElement) || element.matches('.system-note')) continue
    // Without a front, only modals that fade away are out of reach.
    element.inert = front ? element !== front : element.matches('.system-modal')
  }
}
