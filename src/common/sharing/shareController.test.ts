/*
 * Drives the share sheet through createShareController with its services and platform calls
 * replaced by mocks, and reads the outcome from state, toasts and recorded calls. The tests share
 * one state object, but each gets a new controller, which is disposed of afterwards. The
 * controller asks for the scope through a function, so a test changes the user by assigning to
 * user. Timers are faked: a delay passes only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { createShareController } from './shareController'
import { ShareError, type ShareScope } from './shareScope'
import type { ShareServices } from './shareSheet'
import { closedShareSheet } from './shareSheetState'

const ok = (data: unknown = null) => ({ code: 200, message: '', data })

const me: ShareScope = {
  signature: 'me',
  token: 'token',
  account: '100000001',
  email: 'me@example.com',
  phone: '13800000001',
  mainland: true,
}

let user = me
type Platform = ShareServices['platform']

const link = vi.fn<ShareServices['link']>()
const send = vi.fn<ShareServices['send']>()
const recent = vi.fn<ShareServices['recent']>()
const authorize = vi.fn<ShareServices['authorize']>()
const audio = vi.fn<ShareServices['audio']>()
const platform = {
  toast: vi.fn<Platform['toast']>(),
  exportFile: vi.fn<Platform['exportFile']>(),
  copy: vi.fn<Platform['copy']>(async () => true),
  share: vi.fn<Platform['share']>(async () => true),
  open: vi.fn<Platform['open']>(async () => true),
  download: vi.fn<Platform['download']>(),
  loading: vi.fn<Platform['loading']>(),
  track: vi.fn<Platform['track']>(),
}
/**
 * What the user was told, in order: the words given with a toast, or else its text key.
 */
const told = () => platform.toast.mock.calls.map(([text, options]) => options?.words || text)

const state = reactive(closedShareSheet())
let sheet: ReturnType<typeof createShareController>

beforeEach(() => {
  vi.useFakeTimers()
  // This forgets the calls but not the implementations, so the default answers are set again
  // below.
  vi.clearAllMocks()
  user = me
  link.mockResolvedValue('https://example.com/s/1')
  send.mockResolvedValue(ok())
  authorize.mockResolvedValue(true)
  recent.mockResolvedValue(ok({ list: [{ user_id: 'ben', phone: '13900000000' }] }))
  sheet = createShareController(state, {
    scope: () => user,
    online: () => true,
    authorize,
    denied: async () => false,
    link,
    recent,
    send,
    audio,
    platform,
  })
})
afterEach(() => {
  sheet.dispose()
  vi.useRealTimers()
})

test('a chat app opens once the user has read that the link is copied, unless they close the sheet', async () => {
  await sheet.open('aud_1', 'Talk')
  // In the first round the app opens once. In the second the sheet closes before the delay is
  // over, so the calls stay at that one.
  for (const isClosed of [false, true]) {
    await sheet.shareToPlatform('qq')
    expect(platform.copy).toHaveBeenLastCalledWith('https://example.com/s/1')
    if (isClosed) sheet.close()
    // Longer than the 1500 ms before the app opens and the 2000 ms for which copied stays set.
    await vi.advanceTimersByTimeAsync(3000)
    expect(platform.open.mock.calls).toEqual([['mqq://']])
  }
  expect(state).toEqual(closedShareSheet())
})

test('nothing of one user reaches the next', async () => {
  // make answers the request by hand, so the user can change while it is still open.
  let make = (_made: string) => {}
  link.mockReturnValue(new Promise((resolve) => (make = resolve)))
  const opening = sheet.open('aud_1', 'Talk')
  // Only the signature differs, which is enough for the late link to be dropped.
  user = { ...me, signature: 'other' }
  make('https://example.com/s/secret')
  await opening
  expect(state).toEqual(closedShareSheet())
  expect(told()).toEqual([])
})

test('a missing link says why, and a visitor shares nothing', async () => {
  link.mockRejectedValue(new ShareError('failed', 'Deleted'))
  await sheet.open('aud_1')
  await sheet.copy()
  user = { ...me, account: '' }
  await sheet.open('aud_1', '', 'recipients')
  expect(state.visible).toBe(false)
  // The first comes from loading the link, the second from copy, which finds none, and the third
  // from the visitor's attempt to open the sheet.
  expect(told()).toEqual([
    'Deleted',
    'components.convert.linkFailed',
    'components.convert.shareFailed',
  ])
  expect(platform.copy).not.toHaveBeenCalled()
})

test('a record goes to whom the user names, but not to themselves and not twice', async () => {
  await sheet.open('aud_1', '', 'recipients')
  // In turn: nothing, an invalid name, the user's own phone, and the phone of ben with a space to
  // be trimmed. Each brings one toast.
  for (const typed of ['', 'x', ' 13800000001', '13900000000 ']) {
    sheet.updateInput(typed)
    await sheet.shareInput()
  }
  // The share by phone has marked ben, whichever of his names is used, so this adds neither a
  // toast nor a request.
  await sheet.shareRecipient('ben')
  expect(told()).toEqual([
    'components.convert.phoneOrUserIdPlaceholder',
    'components.convert.validPhoneOrUserIdRequired',
    'components.convert.cannotShareToSelf',
    'components.convert.shareSuccess',
  ])
  expect(send.mock.calls).toEqual([[{ audio_public_id: 'aud_1', phone: '13900000000' }, 'token']])
  expect(state).toMatchObject({ input: '', sharing: false, recipients: [{ shared: true }] })
})

test('whom the user has named is still there the next time, until the record is shared with them', async () => {
  // No other test uses these two ids, so no draft of theirs can show up here.
  await sheet.open('aud_named', '', 'recipients')
  sheet.updateInput('13900000001')
  sheet.close()
  await sheet.open('aud_other', '', 'recipients')
  expect(state.input).toBe('')
  await sheet.open('aud_named', '', 'recipients')
  expect(state.input).toBe('13900000001')

  // The sheet closes while the share is on its way; the draft must go even so.
  const sharing = sheet.shareInput()
  sheet.close()
  await sharing
  await sheet.open('aud_named', '', 'recipients')
  expect(state.input).toBe('')
})

test('a share goes out though the user closes the sheet while their rights are checked', async () => {
  await sheet.open('aud_closed', '', 'recipients')
  let allow = (_isAllowed: boolean) => {}
  // The rights stay undecided until allow is called, so the close falls between the tap and the
  // sending.
  authorize.mockReturnValueOnce(new Promise((resolve) => (allow = resolve)))
  const sharing = sheet.shareRecipient('ben')
  sheet.close()
  allow(true)
  await sharing
  // Picked from the list in the mainland, ben is named by user id, although his phone is known.
  expect(send).toHaveBeenCalledWith({ audio_public_id: 'aud_closed', user_id: 'ben' }, 'token')
  expect(told()).toEqual(['components.convert.shareSuccess'])
  expect(state).toEqual(closedShareSheet())
})

test('whoever has the record in spite of a lost answer is not sent it again', async () => {
  const lost = { code: -1, message: 'timeout', data: null }
  await sheet.open('aud_lost', '', 'recipients')
  send.mockResolvedValueOnce(lost)
  await sheet.shareRecipient('ben')
  expect(told()).toEqual(['components.convert.shareFailed'])

  // It has arrived all the same, only later than the phone waited.
  recent.mockResolvedValue(ok({ list: [{ user_id: 'ben', is_shared_to_user: true }] }))
  // The first repeat finds ben marked as shared and reports success without sending. The second
  // finds the mark on the sheet already and does nothing.
  await sheet.shareRecipient('ben')
  await sheet.shareRecipient('ben')
  expect(told()).toEqual(['components.convert.shareFailed', 'components.convert.shareSuccess'])
  expect(send).toHaveBeenCalledOnce()
})

test('recipients that could not be loaded are asked for again', async () => {
  // Only the first answer fails; retry gets the default list.
  recent.mockResolvedValueOnce({ code: 500, message: '', data: null })
  await sheet.open('aud_1', '', 'recipients')
  expect(state).toMatchObject({ recentError: 'failed', recentLoading: false })
  await sheet.retry()
  expect(state).toMatchObject({ recentError: '', recipients: [{ key: 'ben' }] })
})

test('the sound becomes a file with a good name; its download can be cancelled', async () => {
  const url = 'https://example.com/sound'
  audio.mockResolvedValue(ok({ file_public_url: url, format: 'm4a' }))
  platform.download.mockResolvedValueOnce('/cache/Talk_1.m4a')
  // The slash in the title has to become "_", or it would read as a folder in a path.
  await sheet.open('aud_1', 'Talk/1')
  await sheet.downloadAudio()
  expect(platform.download).toHaveBeenCalledWith(url, 'Talk_1.m4a', expect.anything())
  expect(platform.exportFile).toHaveBeenCalledWith('/cache/Talk_1.m4a')

  // From here on a download ends only through its signal, and then with an empty path.
  platform.download.mockImplementation(
    (_url, _name, signal) =>
      new Promise((resolve) => signal.addEventListener('abort', () => resolve(''))),
  )
  // The second argument of the latest loading call is what the user's cancel runs.
  const cancel = () => platform.loading.mock.lastCall?.[1]?.()
  // The numbers are totals for the test: one download has finished already, so these are the
  // second and the third.
  for (const [end, downloads] of [
    [cancel, 2],
    [sheet.close, 3],
  ] as const) {
    const downloading = sheet.downloadAudio()
    // Ending before the download has begun would exercise the earlier steps instead of the signal.
    await vi.waitFor(() => expect(platform.download).toHaveBeenCalledTimes(downloads))
    end()
    await downloading
    expect(told()).toEqual([])
    // A last call without text means that the busy indicator is gone.
    expect(platform.loading.mock.lastCall?.[0]).toBeUndefined()
  }
  expect(platform.exportFile).toHaveBeenCalledOnce()

  audio.mockResolvedValue(ok({ file_public_url: 'javascript:alert(1)' }))
  // The round before closed the sheet, so it has to be opened again.
  await sheet.open('aud_1')
  await sheet.downloadAudio()
  expect(told()).toEqual(['components.convert.getContentFailed'])
})
