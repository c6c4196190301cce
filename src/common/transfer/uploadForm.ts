/*
 * Uploads a file to object storage with a signed form. The caller makes a key with newObjectKey
 * and passes it to postFile, which asks the API for a signature of that key, turns it into form
 * fields and posts the file. Refusals and failed connections come back as an error text in the
 * result, and a success as the address of the stored file.
 */
import { upload, type UploadForm } from '@/platform/http/upload'
import { hostFor } from '../hosts'
import { coerceObject, coerceString, jsonString, recordOf, type ReadBy } from '../json'
import { fileExtension } from '../paths'
import { apiRequest, isServiceAway, type ApiResponse } from '../request'
import type { UploadFileInfo, UploadOptions } from './uploadTypes'

type TosFormSignature = ReadBy<typeof readSignature>
const readSignature = recordOf({
  action: coerceString,
  policy: coerceString,
  algorithm: coerceString,
  credential: coerceString,
  date: coerceString,
  signature: coerceString,
})

/** Of the parts that texts from outside give to a key, only letters and digits are kept. */
export function newObjectKey({ filePath, name, type }: UploadFileInfo): string | undefined {
  // The path is asked first and the name only when the path yields nothing; without an extension
  // from either there is no key.
  const [extension] = [filePath, name]
    .map((text) => fileExtension(text).replaceAll(/[^a-z0-9]/gi, ''))
    .filter(Boolean)
  if (!extension) return undefined
  const random = Math.random().toString(36).slice(2, 8)
  return `app/${type}/${type}_${Date.now()}_${random}.${extension}`
}

/** A token belongs to its server, and is sent to no other. */
async function requestUploadSignature(
  key: string,
  authToken = '',
  authServer = hostFor('api'),
): Promise<ApiResponse> {
  // Answered like a refusal of the service but without a request, so postFile returns this message
  // as its error.
  if (authServer !== hostFor('api')) {
    return { code: 409, message: 'Workspace server changed', data: null }
  }
  return apiRequest({
    url: 'api/tos/post-form-data',
    method: 'GET',
    data: { key },
    header: authToken ? { Authorization: `Bearer ${authToken}` } : undefined,
  })
}

/**
 * `refusedWith` is set only when the storage answered with a status, not when the signature or the
 * connection failed.
 */
export type Posted = { url: string; error?: undefined } | { error: string; refusedWith?: number }

/** Asks for the form of the key, and posts the file with it. */
export async function postFile(
  { filePath, id }: UploadFileInfo,
  key: string,
  options: UploadOptions,
  signal: AbortSignal,
): Promise<Posted> {
  const { authToken, authServer, timeoutMs, enableBackgroundUpload, onProgress } = options
  // A foreground upload with 60,000 keeps it; a background upload, or a timeout of 0 or none, gets
  // 300,000.
  const timeout = (!enableBackgroundUpload && timeoutMs) || 300_000
  let action = ''
  let refusal = ''
  const isTime = every(300)

  const answer = await upload({
    path: filePath,
    timeout,
    signal,
    // The reason for a missing form is kept in `refusal`, as the form itself can only be
    // undefined.
    form: async () => {
      const { code, message, data } = await requestUploadSignature(key, authToken, authServer)
      if (code !== 200) {
        refusal = message || '获取上传签名失败'
        return undefined
      }
      const signature = readSignature(data)
      action = signature.action
      return formOf(key, signature)
    },
    onProgress: ({ percent, totalBytes }) => {
      // Reports within 300 ms of the last one are dropped, even the final one, so only the result
      // tells that the upload is done.
      if (isTime()) onProgress?.(percent, id, totalBytes)
    },
  })

  // Comes before the check for an answer, so a refused signature never marks the service as away.
  if (refusal) return { error: refusal }
  if (!answer.answered) {
    isServiceAway.value ||= !signal.aborted
    const isTimeout = answer.errCode === -5
    return {
      error: isTimeout ? `上传超时(${timeout}ms)，已中止并准备重试` : `上传失败: ${answer.errMsg}`,
    }
  }
  const { statusCode, data } = answer
  const isStored = statusCode === 200 || statusCode === 204
  // One trailing slash of the action is cut, so "a/" and "a" both give "a/key".
  return isStored
    ? { url: `${action.replace(/\/$/, '')}/${key}` }
    : { error: explainRefusal(statusCode, data), refusedWith: statusCode }
}

function formOf(key: string, signature: TosFormSignature): UploadForm {
  const { action, policy, algorithm, credential, date } = signature
  return {
    url: action,
    fields: {
      key,
      policy,
      'x-tos-algorithm': algorithm,
      'x-tos-credential': credential,
      'x-tos-date': date,
      'x-tos-signature': signature.signature,
    },
  }
}

/**
 * A text body is appended to the status; from an object its "Message" or "message" replaces the
 * status text.
 */
function explainRefusal(statusCode: number, body: unknown) {
  const text = `上传失败，状态码: ${statusCode}`
  if (typeof body === 'string') return `${text}，响应: ${body}`
  const answer = coerceObject(body)
  return jsonString(answer, 'Message') ?? jsonString(answer, 'message') ?? text
}

/** True at the first call, and then at most once in so many ms. */
function every(duration: number) {
  // Makes the first difference infinite, so the first call passes whatever the clock says.
  let last = -Infinity
  return () => {
    const now = performance.now()
    if (now - last < duration) return false
    last = now
    return true
  }
}
