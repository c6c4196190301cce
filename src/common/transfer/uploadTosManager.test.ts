/*
 * Runs the upload manager against local addresses that answer in chosen ways. Each test starts
 * with the same small file and a cleared spy on `apiRequest`. `storageAt` then makes that spy hand
 * out forms for the chosen addresses, while the first test lets the request through. The recorded
 * calls tell how often a form was asked for and under which keys, so retries, sharing and
 * cancelling can be counted.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { userDataDir, writeFile } from '@/platform/files/files'
import { addressAnswering } from '@/testing/oddAnswers'
import { signIn } from '@/testing/signIn'
import { apiRequest } from '../request'
import {
  UploadTosManager,
  uploadFiles,
  type UploadOptions,
  type UploadResult,
} from './uploadTosManager'

// The spy keeps the real function and only records its calls until a test gives it another answer.
// Vitest runs this before the imports, so the manager gets the spied function too.
vi.mock('../request', { spy: true })

const path = `${userDataDir}/talk.m4a`
/**
 * The name has no extension, so the keys get theirs from the path.
 */
const talk = { filePath: path, name: 'Talk', id: '7_orig', type: 'original' }

beforeEach(async () => {
  // Without this, calls and answers of the test before would spoil the counts and the list of
  // keys.
  vi.mocked(apiRequest).mockReset()
  await writeFile(path, 'the sound')
})

/** Form posts go to these addresses in turn, then to the last one. */
function storageAt(...addresses: string[]) {
  vi.mocked(apiRequest).mockImplementation(async () => {
    const action = addresses.length > 1 ? addresses.shift() : addresses[0]
    return { code: 200, message: '', data: { action } }
  })
}

/** Timers of these lengths run at once. The answer tells which did. */
function skipPauses(lengths: number[]) {
  const skipped: number[] = []
  // Taken before the spy is set: calling `setTimeout` inside the replacement would call the
  // replacement again.
  const start = setTimeout
  const spy = vi.spyOn(window, 'setTimeout').mockImplementation((run, length = 0) => {
    // Other timers keep their length, so a time limit can't run out early.
    if (!lengths.includes(length)) return start(run, length)
    skipped.push(length)
    return start(run)
  })
  onTestFinished(() => spy.mockRestore())
  return skipped
}

const askedKeys = () =>
  vi.mocked(apiRequest).mock.calls.map(([{ data }]) => (data as { key: string }).key)

// Two files and two at a time: both are under way together, yet each result goes to the place of
// its file. An empty list starts no worker and gives an empty result.
test('files reach the storage of the service and keep their order', async () => {
  await signIn()
  const onProgress = vi.fn<NonNullable<UploadOptions['onProgress']>>()
  const picture = { filePath: path, name: '', id: 'a', type: 'avatar' }
  const results = await uploadFiles([talk, picture], { maxConcurrent: 2, onProgress })
  expect(results).toMatchObject([
    { status: 'SUCCESS', taskId: '7_orig', progress: 100 },
    {
      status: 'SUCCESS',
      taskId: 'a',
      key: expect.stringMatching(/^app\/avatar\/avatar_\d+_\w+\.m4a$/),
    },
  ])
  expect(onProgress).toHaveBeenCalledWith(expect.any(Number), 'a', expect.any(Number))
  const stored = await fetch(String(results[1]?.url))
  expect(await stored.text()).toBe('the sound')
  expect(await uploadFiles([])).toEqual([])
})

// Two retries are usual, so there are three attempts, with pauses of 800 * 1 and 800 * 2 ms
// between them. The third address ends with a slash, and the key must follow it without a second
// one.
test('a failed upload is tried again, under another key each time', async () => {
  const broken = addressAnswering({ status: 500 })
  const storage = `${addressAnswering({ status: 204 })}&`
  storageAt(broken, broken, `${storage}/`)
  const pauses = skipPauses([800, 1600])
  const onComplete = vi.fn<(result: UploadResult) => void>()
  const [result] = await uploadFiles([talk], { onComplete })
  expect(result).toMatchObject({ status: 'SUCCESS', key: askedKeys()[2] })
  expect(result?.url).toBe(`${storage}/${result?.key}`)
  expect(new Set(askedKeys()).size).toBe(3)
  expect(pauses).toEqual([800, 1600])
  // Three attempts, but one call: `onComplete` hears only of the final result.
  expect(onComplete.mock.calls).toEqual([[result]])
})

const refusing = (...parts: string[]) => addressAnswering({ status: 403, parts })

// With `maxRetries: 0` the first failure is final, as attempt 1 is already above 0. A `Message` in
// the answer becomes the error itself; any other text is quoted after the status.
test.each([
  ['what the storage says', refusing('{"Message":"x"}'), {}, 'x'],
  ['a page', refusing('Gone'), {}, '上传失败，状态码: 403，响应: Gone'],
  [
    'silence',
    addressAnswering({ status: 0 }),
    { timeoutMs: 200 },
    '上传超时(200ms)，已中止并准备重试',
  ],
  ['no storage', 'http://127.0.0.1:1', {}, '上传失败: request:fail no connection'],
  ['another region', '', { authServer: 'https://else.where' }, 'Workspace server changed'],
])('an upload that ends with %s tells why', async (_, address, options, error) => {
  storageAt(address)
  const results = await uploadFiles([talk], { ...options, maxRetries: 0 })
  expect(results).toMatchObject([{ status: 'ERROR', error, fileInfo: talk, taskId: '7_orig' }])
  // A token for another server fails before a form is requested, the other cases after one
  // request.
  expect(apiRequest).toHaveBeenCalledTimes('authServer' in options ? 0 : 1)
})

// The extension of the path goes before that of the name, and signs such as "?" and "&" are
// dropped from it: "m4a?x&y" gives "m4axy".
test.each([
  ['/user/talk', 'Talk.m4a', 'm4a'],
  ['/user/talk', 'Talk.m4a?x&y', 'm4axy'],
  ['/user/talk.WAV', 'Talk.m4a', 'WAV'],
  ['/user/talk', 'Talk', undefined],
])('the key of %s, "%s", ends with %s', async (filePath, name, extension) => {
  // The refused form ends the upload early, but the call still shows the key.
  vi.mocked(apiRequest).mockResolvedValue({ code: 500, message: 'full', data: null })
  const [result] = await uploadFiles([{ ...talk, filePath, name }], { maxRetries: 0 })
  expect(result?.error).toBe(extension ? 'full' : '无法获取文件扩展名')
  // Without an extension there is no key, so no form is asked for.
  expect(askedKeys().map((key) => key.split('.').pop())).toEqual(extension ? [extension] : [])
})

test('two who upload the same share it, until it is cancelled', async () => {
  const manager = new UploadTosManager()
  // Cancelling an id that isn't running does nothing, and leaves no mark on a later upload.
  manager.cancelUpload(talk.id)
  storageAt(addressAnswering({ status: 0 }), addressAnswering({ status: 204 }))
  const both = [manager.uploadOneFile(talk), manager.uploadOneFile(talk)]
  // The first upload must have taken the silent address before it is cancelled, or the next one
  // would get it.
  await vi.waitFor(() => expect(apiRequest).toHaveBeenCalledOnce())
  manager.cancelUpload(talk.id)
  // The cancelled upload may still be ending here. Its id is free at once, and its late end must
  // not remove the entry of this new one.
  const next = manager.uploadOneFile(talk)
  const cancelled = { status: 'CANCELLED', error: '任务已取消' }
  expect(await Promise.all(both)).toMatchObject([cancelled, cancelled])
  expect(await next).toMatchObject({ status: 'SUCCESS' })
  // One form for the two who share, one for the upload after them.
  expect(apiRequest).toHaveBeenCalledTimes(2)
})

test('a form is signed when the upload starts, however long it waited for others', async () => {
  storageAt(addressAnswering({ status: 0 }))
  const manager = new UploadTosManager()
  const files = Array.from({ length: 6 }, (_, id) => ({ ...talk, id: `${id}` }))
  const all = manager.uploadFiles(files, { maxConcurrent: 6 })
  // Six may run, but only four have asked for a form: the other two wait for a place. Cancelling
  // one lets the fifth ask, and the sixth is cancelled before it ever does.
  await vi.waitFor(() => expect(apiRequest).toHaveBeenCalledTimes(4))
  manager.cancelUpload('0')
  await vi.waitFor(() => expect(apiRequest).toHaveBeenCalledTimes(5))
  manager.cancelAllUploads()
  expect((await all).map(({ status }) => status)).toEqual(files.map(() => 'CANCELLED'))
  expect(apiRequest).toHaveBeenCalledTimes(5)
})
