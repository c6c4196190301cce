import { computed, reactive } from 'vue'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { showCancellable } from '@/platform/surfaces/loading'
import { spaceIdentity } from '@/store/spaceIdentity'
import { deliverExportFile } from './deliverExportFile'
import type { ExportedRecord } from './useExportSheet'

/** Cards that are drawn, and the files that can be made of them. */
const formats = { '35': ['png', 'xmind'], '36': ['docx', 'pdf'] } as const

export type DrawnCard = keyof typeof formats
export type CardFormat = (typeof formats)[DrawnCard][number]

/** The files of a mind map or a meeting template. */
export function useCardExport(
  record: ExportedRecord,
  /** Whether the record can leave now. If not, the user is told. */
  mayLeave: () => boolean,
  fail: () => void,
  /** For all files but the template's own: whoever draws the card makes them. */
  exportDrawing: (kind: DrawnCard, format: CardFormat) => void,
) {
  const state = reactive({ visible: false, kind: '36' as DrawnCard, cardId: '' })
  const runs = latestRun(spaceIdentity)
  let endDelivery = () => {}

  function open(kind: DrawnCard, cardId: string) {
    close()
    const first = record.cards.find((card) => card.kind === kind)
    Object.assign(state, { visible: true, kind, cardId: cardId || (first?.id ?? '') })
  }

  function close() {
    runs.cancel()
    state.visible = false
    endDelivery()
  }

  async function download(format: CardFormat) {
    if (!state.visible || !mayLeave()) return
    state.visible = false
    if (format !== 'docx') return exportDrawing(state.kind, format)
    const card = record.cards.find(({ kind, id }) => kind === '36' && id && id === state.cardId)
    if (!card?.content) return
    const isCurrent = runs.start()
    const ending = new AbortController()
    const hideSign = showCancellable(translate('components.convert.exporting'), close)
    endDelivery = () => {
      ending.abort()
      hideSign()
    }
    const name = `${record.title || 'export'}.docx`
    const failure = await deliverExportFile(card.content, name, isCurrent, ending.signal)
    hideSign()
    if (isCurrent() && failure !== null) fail()
  }

  return {
    state,
    formats: computed(() => formats[state.kind]),
    open,
    close,
    download,
  }
}
