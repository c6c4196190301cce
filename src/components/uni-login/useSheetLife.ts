import { nextTick, onUnmounted, ref } from 'vue'

interface Sheet {
  /** Whether its page still asks for the sheet. */
  isWanted: () => boolean
  opening: () => void
  leaving: () => void
}

/** Opens the sheet and closes it. One that is asked for while it leaves comes back after that. */
export function useSheetLife({ isWanted, opening, leaving }: Sheet) {
  /** Open and taking input. */
  const isActive = ref(false)
  let isLeaving = false
  let isGone = false
  let opensAgain = false
  let waiting: (() => void)[] = []

  function open() {
    if (isGone || isActive.value) return
    if (isLeaving) {
      opensAgain = true
      return
    }
    opening()
    isActive.value = true
  }

  /** Settles when the sheet has left the screen, or is gone with its page. */
  function leave(): Promise<void> {
    opensAgain = false
    if (isActive.value) {
      isActive.value = false
      isLeaving = true
      leaving()
    }
    if (!isLeaving) return Promise.resolve()
    return new Promise((resolve) => waiting.push(resolve))
  }

  async function left() {
    isLeaving = false
    settle()
    await nextTick()
    if (opensAgain || isWanted()) open()
    opensAgain = false
  }

  function settle() {
    for (const resolve of waiting) resolve()
    waiting = []
  }

  onUnmounted(() => {
    isGone = true
    if (isActive.value) leaving()
    isActive.value = false
    settle()
  })

  return { isActive, open, leave, left, isGone: () => isGone }
}
