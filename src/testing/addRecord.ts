/*
 * Writes a generated WAV file, uploads it, and registers its storage key with the API under the
 * current login token. The order matters: the upload is given only the file's path, and
 * registering needs the key that the upload returns.
 */
import { apiRequest } from '@/common/request'
import { uploadFiles } from '@/common/transfer/uploadTosManager'
import { userDataDir, writeFile } from '@/platform/files/files'
import { effectiveAuthToken } from '@/store/workspaceSession'
import { toneRecording } from './tone'

/** Puts a short recording into the space of whoever is signed in, and answers its id. */
export async function addRecord(filename: string): Promise<string> {
  // The filename alone tells files apart: the same name writes to the same path again.
  const filePath = `${userDataDir}/${filename}.wav`
  await writeFile(filePath, toneRecording(1))
  const file = { filePath, name: filename, id: filename, type: 'original' } as const
  const [upload] = await uploadFiles([file])
  const data = { oss_key: upload?.key, filename, source: 'upload' }
  const header = { Authorization: `Bearer ${effectiveAuthToken()}` }
  const answer = await apiRequest({ url: 'api/upload-v2', method: 'POST', data, header })
  return (answer.data as { public_id: string }).public_id
}
