/*
 * Drives the login by code as its popup would: choose a method, type an account, send, type the
 * code, submit. The service is replaced by answers queued in advance, and fake timers let the
 * minute between two codes pass at once. Each login lives in a component that is really drawn,
 * since the code under test hooks into unmounting.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { apiRequest } from '@/common/request'
import { userInfo } from '@/store/userInfo'
import { draw } from '@/testing/draw'
import { useCodeLogin } from './useCodeLogin'

vi.mock('@/common/request', { spy: true })

const finished = vi.fn<(token: string, method: string) => void>()

function startLogin() {
  let login: ReturnType<typeof useCodeLogin> | undefined
  const setup = () => {
    login = useCodeLogin(finished)
    return () => ''
  }
  draw({ setup }, {})
  if (!login) throw new Error('nothing was set up')
  return login
}

/**
 * Queues the answer to one request only, so it has to be called before the `send` or `submit` that
 * will use it.
 */
function answer(code: number, data: unknown = null, message = '') {
  vi.mocked(apiRequest).mockResolvedValueOnce({ code, message, data })
}

beforeEach(() => {
  vi.mocked(apiRequest).mockReset()
  finished.mockReset()
  vi.useFakeTimers()
  // The user's state is shared by the tests: left signed in, the next login would neither send nor
  // submit.
  onTestFinished(() => {
    vi.useRealTimers()
    userInfo.isLogin = false
  })
})

// Eleven digits alone are not enough, as 128 fails where 138 passes. The address with spaces and
// capitals passes because it is tidied before the check.
test.each([
  ['phone', '12812345678', false],
  ['phone', '13812345678', true],
  ['phone', '1381234567', false],
  ['email', ' Ada@Example.com ', true],
  ['email', 'ada@example', false],
] as const)('sends a %s code to "%s": %s', (method, account, can) => {
  const login = startLogin()
  login.select(method)
  login.account.value = account
  expect(login.canSend.value).toBe(can)
})

test('a code that is on its way can still be entered, and another one comes after a minute', async () => {
  const login = startLogin()
  login.select('phone')
  login.account.value = '13812345678'
  answer(200)
  await login.send()
  expect([login.codeRecipient.value, login.seconds.value]).toEqual(['13812345678', 60])
  expect(login.canSend.value).toBe(false)

  // Going back forgets the recipient but not the wait. The next `send` finds 60 seconds left and
  // opens the entry again without a second request.
  login.backToAccount()
  await login.send()
  expect(login.codeRecipient.value).toBe('13812345678')
  expect(apiRequest).toHaveBeenCalledOnce()

  await vi.advanceTimersByTimeAsync(60_000)
  expect([login.seconds.value, login.canSend.value]).toEqual([0, true])
})

test('who asks again too early can enter the code that was sent before', async () => {
  const login = startLogin()
  login.select('email')
  login.account.value = 'ada@example.com'
  // The refusal carries the seconds that are left, which become the countdown in place of the
  // usual 60.
  answer(429, { retry_after: 12 }, 'Too soon')
  await login.send()
  await expect.element(page.getByText('Too soon')).toBeVisible()
  expect([login.codeRecipient.value, login.seconds.value]).toEqual(['ada@example.com', 12])
  expect(login.canSend.value).toBe(false)

  // Another address has no part in it, and a new start forgets it.
  login.backToAccount()
  login.account.value = 'bob@example.com'
  expect(login.canSend.value).toBe(true)
  login.select('email')
  login.account.value = 'ada@example.com'
  expect(login.canSend.value).toBe(true)
})

test('only a token completes the login', async () => {
  const login = startLogin()
  login.select('email')
  login.account.value = 'Ada@example.com'
  answer(200)
  await login.send()
  // Both answers have code 200, so the missing or blank token alone makes them fail. The code is
  // typed anew in each round because a failure empties the field.
  for (const data of [{}, { token: '  ' }]) {
    login.code.value = '123456'
    answer(200, data)
    await login.submit()
    expect([login.code.value, finished.mock.calls]).toEqual(['', []])
  }
  login.code.value = '123456'
  answer(200, { token: 'a login' })
  await login.submit()
  expect(finished).toHaveBeenCalledWith('a login', 'email')
  const sent = { email: 'ada@example.com', code: '123456' }
  expect(vi.mocked(apiRequest).mock.lastCall?.[0].data).toEqual(sent)
})

test.each(['the popup has closed', 'somebody is signed in'])(
  'an answer is dropped when %s',
  async (what) => {
    const login = startLogin()
    login.select('phone')
    login.account.value = '13812345678'
    answer(200)
    await login.send()
    login.code.value = '123456'
    answer(200, { token: 'a late login' })
    // Not awaited yet: the request has started, and what follows happens before its answer is
    // taken up.
    const submitted = login.submit()
    if (what === 'the popup has closed') login.cancel()
    else userInfo.isLogin = true
    await submitted
    expect(finished).not.toHaveBeenCalled()
  },
)
