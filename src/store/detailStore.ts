import { ref } from 'vue'
import { currentLocale, translate } from '@/common/i18n'

// The older list of a record's cards. No page shows it any more, and the settings still keep it in step with
// the language: the page of a record has its cards in detail/detailRecordStore.

/** A card, whether the service has made it or not. */
interface CardSlot {
  /** 0 until the service has made it. */
  id: number
  title: string
  /** "user" for cards of the user's own prompts. */
  kind: CardKind | 'user'
  content: string
  status: string
  /** Names the card on this phone. */
  clientKey: string
}

const titles = {
  summary: 'store.card.summaryTitle',
  /** The mind map. */
  '35': 'store.card.mindmapTitle',
  /** Meeting notes by a template, in Chinese only. */
  '36': 'store.card.templateTitle',
  ai_notes: 'store.card.overviewTitle',
  speaker_summary: 'store.card.speakerSummaryTitle',
} as const
type CardKind = keyof typeof titles

export const detailCards = ref(defaultCards())
export const activeCardIndex = ref(0)

/** Gives the cards the titles of the current language, and those that exist in it. */
export function refreshCardsForLocale() {
  const cards = detailCards.value
  const templateAt = cards.findIndex(isTemplate)
  const mindMapAt = cards.findIndex(({ kind }) => kind === '35')
  if (hidesTemplateCard()) {
    detailCards.value = cards.filter((card) => !isTemplate(card))
    if (templateAt >= 0 && templateAt < activeCardIndex.value) activeCardIndex.value--
    const last = Math.max(0, detailCards.value.length - 1)
    activeCardIndex.value = Math.min(activeCardIndex.value, last)
  } else if (templateAt < 0) {
    const at = mindMapAt < 0 ? cards.length : mindMapAt + 1
    detailCards.value = cards.toSpliced(at, 0, newCard('36'))
  }
  detailCards.value = detailCards.value.map((card) => ({ ...card, title: titleOf(card) }))
}

function defaultCards(): CardSlot[] {
  const cards = [newCard('summary'), newCard('35'), newCard('36')]
  return hidesTemplateCard() ? cards.filter((card) => !isTemplate(card)) : cards
}

function newCard(kind: CardKind): CardSlot {
  const clientKey = `${kind}_${Date.now()}_${Math.floor(Math.random() * 1_000_000)}`
  return { id: 0, title: translate(titles[kind]), kind, content: '', status: 'done', clientKey }
}

function titleOf({ kind, title }: CardSlot): string {
  return kind === 'user' ? title : translate(titles[kind])
}

function isTemplate({ kind }: CardSlot): boolean {
  return kind === '36'
}

function hidesTemplateCard(): boolean {
  return ['en-US', 'ja-JP'].includes(currentLocale())
}
