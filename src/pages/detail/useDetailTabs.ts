import { computed, reactive, ref, watch } from 'vue'
import { trackClick } from '@/common/tracking/tracking'
import { hideKeyboard } from '@/platform/keyboard'
import { onPageHide, onPageUnload } from '@/platform/pages/pageLife'
import type { DetailSpace } from './useDetailSpace'

const pageModels = { summary: 100, transcript: 102, comments: 114 }

export type DetailTab = keyof typeof pageModels

const tabs: readonly DetailTab[] = ['summary', 'transcript', 'comments']

/** The tabs of the page, and when a finger may move between them. */
export function useDetailTabs({ isVisible, isOnTop, identity }: DetailSpace) {
  const tab = ref<DetailTab>('summary')
  /** Grows with every change, and whenever the page is left. */
  const switches = ref(0)

  function switchTab(next: DetailTab) {
    if (next === tab.value) return
    hideKeyboard()
    switches.value++
    tab.value = next
    trackClick(`详情页切换_${next}`, { page_model: pageModels[next] })
  }

  const leave = () => void switches.value++
  onPageHide(leave)
  onPageUnload(leave)

  /** Something else moves under the finger. */
  const locks = reactive({ mindMap: false, picture: false })
  const isTouchable = computed(() => !locks.mindMap && !locks.picture)
  watch([tab, isVisible, identity], () => (locks.picture = false))

  function holdPicture() {
    locks.picture = isVisible.value && tab.value === 'transcript'
  }

  function swiped(index: number, source: string) {
    const next = tabs[index]
    if (next && source === 'touch' && isVisible.value && isTouchable.value) switchTab(next)
  }

  const isOn = (wanted: DetailTab) => isVisible.value && tab.value === wanted
  /** What the user is writing there stays open. */
  const isKept = (wanted: DetailTab) => isOnTop.value && tab.value === wanted

  return { tabs, tab, switches, switchTab, isOn, isKept, locks, isTouchable, holdPicture, swiped }
}

export type DetailTabs = ReturnType<typeof useDetailTabs>
