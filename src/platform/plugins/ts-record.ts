import { deleteKeptRecording, listKeptRecordings, recordingsDir } from '../media/keptRecordings'

export const RecordManager = {
  /** The browser itself tells a recorder whether its page is in front. */
  markAppForegroundState(_inFront: boolean) {},

  getRecordingDebugDirectoryPath: (): string => recordingsDir,
  /** The JSON text of a list. It takes a moment, because no browser reads a file at once. */
  listRecordingDebugFilesJson: async () => JSON.stringify(await listKeptRecordings()),
  deleteRecordingDebugFile: deleteKeptRecording,
}
