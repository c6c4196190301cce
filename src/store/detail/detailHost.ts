import type { TeamOperation } from '@/common/team/teamAccessTexts'

/** What the page of a record gives to the stores that it makes. */
export interface DetailHost {
  /** Changes with the user and the space; what was loaded before then counts no more. */
  identity: () => string
  online: () => boolean
  loggedIn: () => boolean
  /** Whether the space lets the user do it. If not, they have been told. */
  authorize: (operation: TeamOperation) => Promise<boolean>
  /** After the service has refused it: whether the user has been told why. */
  denied: (operation: TeamOperation) => Promise<boolean>
  notify: (text: string) => void
  /** What to say when something has failed and nobody says why. */
  failedText: () => string
  /** The same of a write; without it, the text above. */
  operationFailedText?: () => string
}
