export interface UploadFileInfo {
  /** Of a local file. */
  filePath: string
  /** Its extension serves when the path has none. */
  name: string
  /** The upload is shared, followed and cancelled by it. */
  id: string
  /** Folder of the object storage, such as "original" or "avatar". */
  type: string
}

export interface UploadOptions {
  /** Asks for the signed form in place of the token that the request client takes. */
  authToken?: string
  /** API host that the token belongs to. */
  authServer?: string
  onProgress?: (percent: number, id: string, totalBytes: number) => void
  /** Called once for each file. */
  onComplete?: (result: UploadResult) => void
  /** Leaves a transfer its full time without progress, whatever `timeoutMs` says. */
  enableBackgroundUpload?: boolean
  /** In ms without progress; 300000 when absent. */
  timeoutMs?: number
  /** After the first attempt; 2 when absent. */
  maxRetries?: number
  /** Files at a time; 1 when absent. */
  maxConcurrent?: number
}

export type UploadResult = { fileInfo: UploadFileInfo; taskId: string } & UploadOutcome

type UploadOutcome =
  | { status: 'SUCCESS'; key: string; url: string; progress: 100; error?: undefined }
  | {
      status: 'ERROR' | 'CANCELLED'
      error: string
      /** The HTTP status with which the storage itself refused the file. */
      refusedWith?: number
      key?: undefined
      url?: undefined
    }
