import { translate } from '@/common/i18n'
import type { AttachmentRow } from '@/common/detail/recordDetail'
import type { TranscriptDisplayMode } from '@/common/detail/sentenceTexts'
import type { TranscriptSentence } from '@/common/types/transcripts'

/** What the transcript's views read of its store. */
export interface TranscriptState {
  readonly sentences: readonly TranscriptSentence[]
  /** Where the pages begin that are read again once they come into view. */
  readonly doubtful: ReadonlySet<number>
  readonly attachments: readonly AttachmentRow[]
  readonly loading: boolean
  /** False while only the first sentences are there. */
  readonly loaded: boolean
  /** Why it couldn't be loaded; the page shows it. */
  readonly error: string
  readonly saving: boolean
  /** By speaker id, as are the avatars. */
  readonly speakerNames: Readonly<Record<string, string>>
  readonly speakerAvatars: Readonly<Record<string, string>>
  /** Empty, "processing" or "failed". */
  readonly speakerTaskStatus: string
  /** What it is translated into; "" for nothing. */
  readonly language: string
  readonly translationOptions: readonly { code: string; label: string }[]
  readonly loadingLanguages: boolean
  readonly hasLanguages: boolean
  readonly resourceErrors: Readonly<Record<string, unknown>>
  readonly translatedCodes: readonly string[]
  readonly processingCodes: readonly string[]
  readonly pollingTranslation: boolean
  readonly submittingTranslation: boolean
}

/** The player, as the transcript follows it. Times are in seconds. */
export interface TranscriptPlayback {
  readonly currentTime: number
  readonly isPlaying: boolean
  /** It is moving to another position. */
  readonly isChanging: boolean
  readonly seekRequest: { readonly sequence: number; readonly seconds: number } | null
}

/** A place in the transcript that something else refers to. */
export interface TranscriptAnchor {
  readonly timeMs?: number
  readonly sentenceId?: number
  readonly channelId?: number
}

/** What the user wrote in place of a sentence, and what it was when they began. */
export type SentenceCorrection = [
  id: number,
  text: string,
  language: string | null,
  translation: string | null,
  channelId: number,
  begun: TranscriptSentence,
]

/**
 * What all sentences of a transcript share. Each reads only what concerns it, so that the next word
 * that is heard draws one sentence anew and not the list.
 */
export interface TranscriptView {
  /** The key of the sentence that is heard; "" for none. */
  currentKey: string
  /** In seconds. */
  currentPlayTime: number
  isPlaying: boolean
  searchStatus: boolean
  searchKeyword: string
  searchHitKey: string
  isShare: boolean
  canEditSentence: boolean
  /** The transcript tells its speakers apart. */
  showsSpeakers: boolean
  speakerNames: Readonly<Record<string, string>>
  speakerAvatars: Readonly<Record<string, string>>
  translationLang: string
  transcriptDisplayMode: TranscriptDisplayMode
  authorizeCopy: () => Promise<boolean>
}

/** Their name, else their number. */
export function speakerLabel(speakerId: number, names: Readonly<Record<string, string>>): string {
  return (
    names[speakerId]?.trim() || `${translate('detail.transliteration.speaker')}${speakerId + 1}`
  )
}
