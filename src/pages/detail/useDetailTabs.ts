import { computed, reactive, ref, watch } from 'vue'
import { trackAgentEvent } from '@/common/agent/agentAnalytics'
import { trackClick } from '@/common/tracking/tracking'
import { hideKeyboard } from '@/platform/keyboard'
import { onPageHide, onPageUnload } from '@/platform/pages/pageLife'
import type { DetailSpace } from './useDetailSpace'

const pageModels = { summary: 100, ai: 111, transcript: 102, comments: 114 }

type DetailTab = keyof typeof pageModels

/** The tabs of the page, and when a finger may move between them. */
export function useDetailTabs({ isVisible, isOnTop, identity, isShared }: DetailSpace) {
  const tabs: readonly DetailTab[] = isShared
    ? ['summary', 'transcript', 'comments']
    : ['summary', 'ai', 'transcript', 'comments']
  const tab = ref<DetailTab>('summary')
  /** Grows with every change, and whenever the page is left. */
  const switches = ref(0)

  function switchTab(next: DetailTab) {
    if (next === tab.value) return
    hideKeyboard()
    switches.value++
    tab.value = next
    if (next === 'ai') trackAgentEvent('detail', 'entry', { entry: 'tab' })
    trackClick(`详情页切换_${next}`, { page_model: pageModels[next] })
  }

  const leave = () => void switches.value++
  onPageHide(leave)
  onPageUnload(leave)

  /** Something else moves under the finger. */
  const locks = reactive({ mindMap: false, picture: false, voice: false })
  const isTouchable = computed(() => !locks.mindMap && !locks.picture && !locks.voice)
  watch([tab, isVisible, identity], () => (locks.picture = locks.voice = false))

  function holdPicture() {
    locks.picture = isVisible.value && tab.value === 'transcript'
  }

  /** While the user speaks; its end always counts. */
  function holdVoice(isHeld: boolean) {
    locks.voice = isHeld && isVisible.value && tab.value === 'ai'
  }

  function swiped(index: number, source: string) {
    const next = tabs[index]
    if (next && source === 'touch' && isVisible.value && isTouchable.value) switchTab(next)
  }

  const isOn = (wanted: DetailTab) => isVisible.value && tab.value === wanted
  /** What the user is writing there stays open. */
  const isKept = (wanted: DetailTab) => isOnTop.value && tab.value === wanted

  /** The user has looked at the assistant: from then on it goes on while they read elsewhere. */
  const isAiOpen = ref(false)
  watch(
    () => isOn('ai'),
    (isSeen) => {
      isAiOpen.value ||= isSeen
      if (isSeen) trackAgentEvent('detail', 'pageView')
    },
  )

  return {
    tabs,
    tab,
    switches,
    switchTab,
    isOn,
    isKept,
    isAiOpen,
    locks,
    isTouchable,
    holdPicture,
    holdVoice,
    swiped,
  }
}

export type DetailTabs = ReturnType<typeof useDetailTabs>
