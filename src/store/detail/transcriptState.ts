import type { AttachmentRow, SpeakerNames, TimedMarkRow } from '@/common/detail/recordDetail'
import type { ApiResponse } from '@/common/request'
import type { SpaceWrite } from '@/common/team/spaceWork'
import type { TeamOperation } from '@/common/team/teamAccessTexts'
import type { TranscriptSentence } from '@/common/types/transcripts'
import type { FailureKind } from './answers'
import type { DetailHost } from './detailHost'

/** The record whose transcript is meant. */
export interface TranscriptTarget {
  id: string
  /** Somebody else's, which can only be read. */
  share: boolean
  /** What the record was last translated into. */
  language?: string
}

/** What is loaded beside the sentences, in the order in which failures are listed. */
export const transcriptResources = [
  'speakers',
  'attachments',
  'marks',
  'translationLanguages',
  'translationTasks',
  'speakerTask',
] as const

export type TranscriptResource = (typeof transcriptResources)[number]

export interface TranslationTask {
  language: string
  /** "pending", "processing", "success" or something else that went wrong. */
  status: string
}

/** Lists are replaced whole, and their entries are never changed. */
export interface TranscriptStoreState {
  status: 'idle' | 'loading' | 'ready' | FailureKind
  /** Why the last load failed. */
  error: string
  /** Why the last write did. */
  operationError: string
  resourceErrors: Readonly<Partial<Record<TranscriptResource, FailureKind>>>
  loadingResources: boolean
  /** False while there are none or only the first sentences. */
  loaded: boolean
  loading: boolean
  sentences: readonly TranscriptSentence[]
  /** Where the pages begin that others may have corrected since they were read. */
  doubtful: ReadonlySet<number>
  /** By speaker number, as are the avatars. */
  speakerNames: Readonly<SpeakerNames>
  speakerAvatars: Readonly<Record<string, string>>
  attachments: readonly AttachmentRow[]
  marks: readonly TimedMarkRow[]
  /** Code of the language that the transcript is asked for in; "" for none. */
  language: string
  translationOptions: readonly { code: string; label: string }[]
  translationTasks: readonly TranslationTask[]
  /** Languages that can be read now. */
  translatedCodes: readonly string[]
  /** Languages that the service is translating into. */
  processingCodes: readonly string[]
  loadingLanguages: boolean
  /** Which languages it can be translated into is known. */
  hasLanguages: boolean
  submittingTranslation: boolean
  pollingTranslation: boolean
  /** Of the task that tells the speakers apart. */
  speakerTaskStatus: '' | 'processing' | 'failed'
  /** A write runs. */
  saving: boolean
}

export const freshTranscriptState = (): TranscriptStoreState => ({
  status: 'idle',
  error: '',
  operationError: '',
  resourceErrors: {},
  loadingResources: false,
  loaded: false,
  loading: false,
  sentences: [],
  doubtful: new Set(),
  speakerNames: {},
  speakerAvatars: {},
  attachments: [],
  marks: [],
  language: '',
  translationOptions: [],
  translationTasks: [],
  translatedCodes: [],
  processingCodes: [],
  loadingLanguages: false,
  hasLanguages: false,
  submittingTranslation: false,
  pollingTranslation: false,
  speakerTaskStatus: '',
  saving: false,
})

export interface TranscriptHost extends DetailHost {
  /** The record is another one by now, or gone. */
  changed?: () => void
  speakerChanged?: (names: SpeakerNames) => void
  /**
   * Somebody else has changed the text that the user is about to save: shows it, and asks whether
   * the user's own takes its place.
   */
  confirmOverwrite?: (theirs: string) => Promise<boolean>
}

/** What the files of the store share. */
export interface TranscriptCore {
  state: TranscriptStoreState
  host: TranscriptHost
  /** Take it before waiting: it tells whether the same user still looks at the same transcript. */
  visit: () => () => boolean
  /** The same of the record alone: what was written also shows to who comes back to it. */
  hold: () => () => boolean
  /** Whether this record is the one that is shown. */
  holds: (target: TranscriptTarget) => boolean
  /** The record that is shown, while it is. */
  target: () => TranscriptTarget | null
  /** Whether the service can be asked; if not, the user sees why. */
  mayRead: (resource: TranscriptResource) => boolean
  mayWrite: () => boolean
  /** Notes how loading a resource ended. */
  settle: (resource: TranscriptResource, answer: Pick<ApiResponse, 'code'>) => void
  /**
   * Whether the service has taken it; if not, the user knows why. All writes to a transcript keep their
   * order, unless they have a name of their own.
   */
  write: (
    target: TranscriptTarget,
    operation: TeamOperation,
    send: () => Promise<ApiResponse | null>,
    how: Partial<SpaceWrite>,
  ) => Promise<boolean>
  /** Reads the transcript again as soon as nothing else runs. */
  reload: () => void
  /** Reads it again in another language: at once, or after the write that runs. */
  showIn: (language: string) => Promise<void>
  /** Forgets that it was to be read again. */
  dropReload: () => void
}
