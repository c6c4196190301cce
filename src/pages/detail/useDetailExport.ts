import { ref, type Ref } from 'vue'
import { currentRegion } from '@/common/region'
import { onPageShow } from '@/platform/pages/pageLife'
import type ExportExport from './components/export/export-export.vue'
import type { DetailRecord } from './useDetailRecord'
import type { DetailSpace } from './useDetailSpace'
import type { DetailTabs } from './useDetailTabs'

/** Leads from the tabs, the header and the menu of the record to the sheets by which it leaves the app. */
export function useDetailExport(
  { isShared, authorize, stillHere }: DetailSpace,
  { state }: DetailRecord,
  { isOn }: DetailTabs,
  sheets: Readonly<Ref<InstanceType<typeof ExportExport> | null>>,
) {
  /** The apps are not at home in every region, and the user may change theirs on another page. */
  const hasApps = ref(false)
  onPageShow(() => {
    hasApps.value = currentRegion() === 'international'
    void sheets.value?.resumeThirdPartyOAuth()
  })

  const card = () => state.detail?.cards.find(({ key }) => key === state.selectedKey)

  async function whenAllowed(open: (sheet: InstanceType<typeof ExportExport>) => void) {
    if (isShared || !state.detail) return
    const isHere = stillHere()
    if ((await authorize('export')) && isHere() && sheets.value) open(sheets.value)
  }

  return {
    hasApps,
    sendToApps: () =>
      whenAllowed((sheet) => sheet.openApps(isOn('transcript') ? 'transcript' : 'summary')),
    exportCard: (kind: string) => whenAllowed((sheet) => sheet.open(kind, card()?.id ?? '')),
    exportContent: () =>
      whenAllowed((sheet) =>
        isOn('transcript')
          ? sheet.openContent('transliterate')
          : sheet.openContent(card()?.kind, card()?.id),
      ),
  }
}
