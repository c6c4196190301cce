import { computed, nextTick, onUnmounted, ref } from 'vue'

interface Sheet {
  /** Whether its page still asks for the sheet. */
  isWanted: () => boolean
  opening: () => void
  leaving: () => void
}

/** Opens the sheet and closes it. One that is asked for while it leaves comes back after that. */
export function useSheetLife({ isWanted, opening, leaving }: Sheet) {
  /** "gone": with its page, for good. */
  const stage = ref<'closed' | 'open' | 'leaving' | 'gone'>('closed')
  let opensAgain = false
  let waiting: (() => void)[] = []

  function open() {
    if (stage.value === 'leaving') opensAgain = true
    if (stage.value !== 'closed') return
    opening()
    stage.value = 'open'
  }

  /** Settles when the sheet has left the screen, or is gone with its page. */
  function leave(): Promise<void> {
    opensAgain = false
    if (stage.value === 'open') {
      stage.value = 'leaving'
      leaving()
    }
    if (stage.value !== 'leaving') return Promise.resolve()
    return new Promise((resolve) => waiting.push(resolve))
  }

  async function left() {
    if (stage.value === 'leaving') stage.value = 'closed'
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
    if (stage.value === 'open') leaving()
    stage.value = 'gone'
    settle()
  })

  return {
    /** Open and taking input. */
    isActive: computed(() => stage.value === 'open'),
    open,
    leave,
    left,
    isGone: () => stage.value === 'gone',
  }
}
