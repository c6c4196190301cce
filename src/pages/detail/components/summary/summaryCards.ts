import type { DetailCard, SpeakerNames } from '@/common/detail/recordDetail'
import { parseSpeakerSummary } from '@/common/detail/speakerSummary'
import { translate } from '@/common/i18n'
import type { DetailModuleCopy } from '@/common/i18n/detailModuleTexts'
import { jsonField, parseJson } from '@/common/json'

const labels: Record<string, keyof DetailModuleCopy> = {
  summary: 'meeting',
  '35': 'mindmap',
  '36': 'template',
  ai_notes: 'overview',
  speaker_summary: 'speaker',
}

export function cardLabel(card: DetailCard, copy: DetailModuleCopy): string {
  const label = labels[card.kind]
  return label ? copy[label] : card.title
}

export function hasGenerationFailed({ status }: DetailCard): boolean {
  return ['failed', 'error'].includes(status)
}

/** Templates are filled in in Chinese only. */
const localesWithoutTemplate = ['en', 'en-US', 'ja', 'ja-JP']

/** The cards behind "more": summary and mind map have tabs of their own. */
export function menuCards(cards: readonly DetailCard[], locale: string): DetailCard[] {
  const single = ['36', 'ai_notes', 'speaker_summary'].flatMap(
    (kind) => cards.find((card) => card.kind === kind) ?? [],
  )
  const shown = single.filter(({ kind, content }) => {
    if (kind === '36') return !localesWithoutTemplate.includes(locale)
    return kind !== 'ai_notes' || content.trim() !== ''
  })
  return [...shown, ...cards.filter(({ kind }) => kind === 'user')]
}

/** The editor of a speaker summary lists the speakers: without any, nothing could be written there. */
export function hasEditableText({ kind, content }: DetailCard): boolean {
  if (kind !== 'speaker_summary') return content.trim() !== ''
  return (parseSpeakerSummary(content)?.content ?? []).length > 0
}

/** A card as it is read and copied. */
export function cardText({ kind, content }: DetailCard, names: SpeakerNames): string {
  return kind === 'speaker_summary' ? speakerSummaryText(content, names) : content
}

/** What can't be read as a speaker summary stays as it is. */
function speakerSummaryText(content: string, names: SpeakerNames): string {
  const parsed = parseSpeakerSummary(content)
  if (!parsed || !Array.isArray(jsonField(parseJson(content), 'content'))) return content
  return parsed.content
    .map((entry, at) => {
      const name = names[String(entry.speaker)]?.trim()
      const heading = name || `${translate('detail.transliteration.speaker')} ${entry.speaker + 1}`
      const parts = [`### ${heading}`, parsed.summary[at]?.content, entry.content]
      return parts.filter((part) => part?.trim()).join('\n\n')
    })
    .join('\n\n')
}
