import { computed, ref, watch, type Ref } from 'vue'

/** What the view of the mind map does when it is asked. */
interface MindmapView {
  download: (format: MindmapFormat) => void
  switchLayout: () => void
  switchTheme: () => void
  toggleFullscreen: () => void
  exitFullscreen: () => void
  toggleOrientation: () => void
  cleanupWebview: () => void
}

type MindmapFormat = 'png' | 'xmind'
export type MindmapTool = 'fullscreen' | 'layout' | 'theme' | 'orientation' | 'more'

/** The tools of the mind map, and the sheet from which it is exported. */
export function useMindmap(
  view: Readonly<Ref<MindmapView | null>>,
  ports: {
    /** The tab shows a mind map that has come whole. */
    isShown: () => boolean
    fullscreenChange: (on: boolean) => void
    exportAs: (format: MindmapFormat) => void
  },
) {
  const isLoading = ref(true)
  const isFullscreen = ref(false)
  watch(isFullscreen, ports.fullscreenChange, { flush: 'sync' })
  const isReady = computed(() => ports.isShown() && !isLoading.value)

  const isExporting = ref(false)
  /** Goes out once the sheet has gone. */
  let format: MindmapFormat | undefined

  function use(tool: MindmapTool) {
    if (tool === 'fullscreen' && isFullscreen.value) return exitFullscreen()
    if (!isReady.value) return
    if (tool === 'more') isExporting.value ||= !format
    else if (tool === 'fullscreen') view.value?.toggleFullscreen()
    else if (tool === 'layout') view.value?.switchLayout()
    else if (tool === 'theme') view.value?.switchTheme()
    else view.value?.toggleOrientation()
  }

  function exitFullscreen() {
    view.value?.exitFullscreen()
    isFullscreen.value = false
  }

  function choose(chosen: MindmapFormat) {
    if (!isExporting.value || format || !isReady.value) return
    format = chosen
    isExporting.value = false
  }

  function sheetLeft() {
    const chosen = format
    format = undefined
    if (chosen && isReady.value) ports.exportAs(chosen)
  }

  /** For another card, another record, or a tab that has gone. */
  function reset() {
    format = undefined
    isExporting.value = false
    isLoading.value = true
    isFullscreen.value = false
  }

  return {
    isLoading,
    isFullscreen,
    isReady,
    isExporting,
    use,
    exitFullscreen,
    choose,
    sheetLeft,
    reset,
  }
}
