/*
 * Runs the binding inside a drawn component, with the service's answers queued one by one, and
 * checks what the user is told and which callback is called. `startBinding` sets it up with a
 * ticket, and `enterCode` goes on until a code is typed. The tests of `submit` then queue its
 * answer themselves.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { draw } from '@/testing/draw'
import { usePhoneBinding } from './usePhoneBinding'

vi.mock('@/common/request', { spy: true })

const phone = '13812345678'
const bound = vi.fn<(token: string) => void>()
const expired = vi.fn<() => void>()
const ticket = ref('')

async function startBinding() {
  let binding: ReturnType<typeof usePhoneBinding> | undefined
  const setup = () => {
    binding = usePhoneBinding({
      provider: () => 'wechat',
      ticket: () => ticket.value,
      bound,
      expired,
    })
    return () => ''
  }
  ticket.value = ''
  draw({ setup }, {})
  if (!binding) throw new Error('nothing was set up')
  // Filled only after the setup, so that the binding sees the ticket change from empty to a value.
  ticket.value = 'a ticket'
  await nextTick()
  return binding
}

function answer(code: number, data: unknown = null, message = '') {
  vi.mocked(apiRequest).mockResolvedValueOnce({ code, message, data })
}

beforeEach(() => {
  setAppLocale('en-US')
  vi.mocked(apiRequest).mockReset()
  bound.mockReset()
  expired.mockReset()
})

async function enterCode() {
  const binding = await startBinding()
  binding.phone.value = phone
  answer(200, { retry_after: 90 })
  await binding.send()
  binding.code.value = '123456'
  await nextTick()
  return binding
}

test('a wrong number is told before anything is sent', async () => {
  const binding = await startBinding()
  binding.phone.value = '12812345678'
  // Lets the watcher of the number run first; it empties `error` and would otherwise wipe out the
  // message that `send` sets.
  await nextTick()
  await binding.send()
  expect(binding.error.value).toBe('Enter a valid mainland China phone number')
  expect(apiRequest).not.toHaveBeenCalled()
})

test('the service says how long to wait, and the number completes the login', async () => {
  const binding = await enterCode()
  expect([binding.codeRecipient.value, binding.seconds.value]).toEqual([phone, 90])
  answer(200, { token: 'a login' })
  await binding.submit()
  expect(bound).toHaveBeenCalledWith('a login')
  expect(vi.mocked(apiRequest).mock.lastCall?.[0]).toMatchObject({
    url: 'api/auth/wechat/phone/bind',
    data: { bind_ticket: 'a ticket', area_code: '86', phone, code: '123456' },
  })
})

const noAnswer = 'Request failed. Check your connection and try again.'

// A row holds the status, the data, the expected text and the recipient left afterwards. A refusal
// code goes before the service's message, and that message before the general text; it is not
// shown for -1, nor for a 200 without a token. Only the refused number leads back to the phone
// step, with an empty recipient.
test.each([
  [400, { error: 'WECHAT_PHONE_CODE_INVALID' }, 'The SMS code is incorrect', phone],
  [400, { error: 'WECHAT_PHONE_INVALID' }, 'Enter a valid phone number', ''],
  [409, { error: 'WECHAT_BINDING_CONFLICT' }, 'This phone number is already linked', phone],
  [400, null, 'what the service says', phone],
  [-1, null, noAnswer, phone],
  [200, {}, noAnswer, phone],
])('an answer %i with %j is told', async (code, data, text, recipient) => {
  const binding = await enterCode()
  answer(code, data, 'what the service says')
  await binding.submit()
  // A way back may empty the code; waiting for the watchers shows that the message outlives that.
  await nextTick()
  expect(binding.error.value).toContain(text)
  expect(binding.codeRecipient.value).toBe(recipient)
  expect(bound).not.toHaveBeenCalled()
})

test('an expired ticket ends the binding', async () => {
  const binding = await enterCode()
  answer(400, { error: 'WECHAT_PHONE_TICKET_INVALID' })
  await binding.submit()
  expect(expired).toHaveBeenCalledOnce()
})

test('a second login starts from nothing, and what the first one still hears is dropped', async () => {
  const binding = await enterCode()
  answer(200, { token: 'a late login' })
  // Not awaited before the ticket changes, so the answer arrives for a login that is gone.
  const submitted = binding.submit()
  ticket.value = 'another ticket'
  await nextTick()
  await submitted
  expect(bound).not.toHaveBeenCalled()
  expect([binding.phone.value, binding.code.value, binding.codeRecipient.value]).toEqual([
    '',
    '',
    '',
  ])
  expect(binding.busy.value).toBe('')
})
