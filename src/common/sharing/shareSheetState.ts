import type { LoadError } from '../contentLoad'

/** Somebody with whom the user has shared before. */
export interface ShareRecipient {
  key: string
  userId: string
  email: string
  phone: string
  name: string
  /** URL of the picture, or "". */
  avatar: string
  /** They have this record already. */
  shared: boolean
}

/** What a share sheet shows. */
export interface ShareSheetState {
  visible: boolean
  recordId: string
  /** The title of the record. */
  filename: string
  /** Of the user's region: which apps and addresses people there have. */
  mainland: boolean
  link: string
  linkLoading: boolean
  /** Why there is no link. */
  linkError: LoadError
  /** A moment ago. */
  copied: boolean
  /** A chat app is being opened. */
  launching: boolean
  downloading: boolean
  /** Whom the user types. */
  input: string
  recipients: ShareRecipient[]
  recentLoading: boolean
  recentReady: boolean
  /** Why the recipients could not be loaded. */
  recentError: LoadError
  sharing: boolean
}

export function closedShareSheet(): ShareSheetState {
  return {
    visible: false,
    recordId: '',
    filename: '',
    mainland: true,
    link: '',
    linkLoading: false,
    linkError: '',
    copied: false,
    launching: false,
    downloading: false,
    input: '',
    recipients: [],
    recentLoading: false,
    recentReady: false,
    recentError: '',
    sharing: false,
  }
}
