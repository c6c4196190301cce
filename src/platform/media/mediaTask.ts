/** What the media worker is asked to do with a recording or video. */
export interface MediaTask {
  file: Blob
  /** An empty file for its sound; absent when only the duration is wanted. */
  soundTarget?: FileSystemFileHandle
}

export type MediaAnswer = { duration: number } | { failure: string }
