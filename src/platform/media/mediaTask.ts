/** What the media worker is asked to do with a recording or video. */
export interface MediaTask {
  file: Blob
  /** The content to make of its sound; absent when only the duration is wanted. */
  soundTarget?: string
}

export type MediaAnswer = { duration: number } | { failure: string }
