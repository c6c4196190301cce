import { onBeforeUnmount, ref, watch, type Ref } from 'vue'
import { followDrag, type DragStep } from '@/platform/drag'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import type { VoiceStage } from '@/store/agent/useAgentInput'

interface HoldOptions {
  stage: () => VoiceStage
  canBegin: () => boolean
  /** The finger has stayed long enough. */
  begin: () => void
  /** It has lifted; `isCancelled` throws away what was said. */
  release: (isCancelled: boolean) => void
  /** It was only a tap. */
  tapped: () => void
}

/** In ms. */
const holdAfter = 220
/** In px: who moves further wants to scroll. */
const slop = 12
/** In px upwards. */
const cancelWay = 72

/** Talking while a finger rests on something. Sliding up means "never mind". */
export function useVoiceHold(place: Ref<HTMLElement | null>, options: HoldOptions) {
  const isHeld = ref(false)
  const isCancelling = ref(false)
  let isEngaged = false
  let start = { x: 0, y: 0 }
  let timer = 0

  function reset() {
    clearTimeout(timer)
    isHeld.value = isCancelling.value = isEngaged = false
  }

  function pressed({ x, y, fingers }: DragStep) {
    if (fingers !== 1 || isHeld.value || !options.canBegin()) return
    start = { x, y }
    isHeld.value = true
    timer = setTimeout(engage, holdAfter)
  }

  function engage() {
    if (!options.canBegin()) return reset()
    isEngaged = true
    vibrateSync('light')
    options.begin()
  }

  function moved({ x, y, event }: DragStep) {
    if (!isHeld.value) return
    if (!isEngaged) {
      if (Math.max(Math.abs(x - start.x), Math.abs(y - start.y)) > slop) reset()
      return
    }
    if (event.cancelable) event.preventDefault()
    const isUp = start.y - y >= cancelWay
    if (options.stage() !== 'recording' || isUp === isCancelling.value) return
    isCancelling.value = isUp
    vibrateSync('light')
  }

  function ended({ fingers, event }: DragStep, isCancelled: boolean) {
    if (!isHeld.value || (fingers && !isCancelled)) return
    const wasEngaged = isEngaged
    const isThrownAway = isCancelled || isCancelling.value
    // It would tap on what takes the place of the button.
    if (isEngaged && event.cancelable) event.preventDefault()
    reset()
    if (wasEngaged) options.release(isThrownAway)
    else if (!isCancelled) options.tapped()
  }

  let stop = () => {}
  watch(place, (element) => {
    stop()
    stop = element ? followDrag(element, { started: pressed, moved, ended }) : () => {}
  })
  watch(options.stage, (stage) => {
    if (stage === 'idle' || stage === 'failed') reset()
  })
  onBeforeUnmount(() => {
    stop()
    reset()
  })

  return { isHeld, isCancelling, dropHold: reset }
}
