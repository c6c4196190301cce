/*
 * Checks how recipients are read from an answer, and which typed texts name somebody in either
 * region and under which field they are sent.
 */
import { expect, test } from 'vitest'
import { isRecipient, readRecipients, targetFor } from './recipients'

test('everybody is listed once, by whatever they are known, and the user never', () => {
  // The first two share an email but for case and a space, so they merge, and the second brings
  // the shared mark. u3 has the user's own email and is left out.
  const list = [
    { user_id: 'U2', email: 'Ben@example.com', nickname: 'Ben', is_shared_to_user: false },
    { email: 'ben@example.com ', is_shared_to_user: true },
    { phone: 13800000001, nickname: 'nobody' },
    { user_id: 'u3', email: 'ME@example.com' },
    { phone: '13800000002', nickname: 'Eve' },
  ]
  expect(readRecipients({ list }, ['me@example.com'])).toEqual([
    expect.objectContaining({ key: 'u2', userId: 'U2', name: 'Ben', shared: true }),
    expect.objectContaining({ key: '13800000002', name: 'Eve', shared: false }),
  ])
  expect(readRecipients(null, [])).toEqual([])
})

// Nine digits fit a user id; eleven are too many, so 13800000001 can only be a phone.
test.each([
  ['13800000001', true, { phone: '13800000001' }],
  ['100000002', true, { user_id: '100000002' }],
  ['ben@example.com', false, { email: 'ben@example.com' }],
])('"%s", typed in the mainland: %s, names somebody', (typed, mainland, target) => {
  expect(isRecipient(typed, mainland)).toBe(true)
  const named = targetFor('aud_1', typed, { mainland, isTyped: true })
  expect(named).toEqual({ audio_public_id: 'aud_1', ...target })
})

// The first fails because a phone's second digit must be 3 to 9.
test.each([
  ['12800000001', true],
  ['ben@example.com', true],
  ['ben@example', false],
  ['13800000001', false],
])('"%s", typed in the mainland: %s, names nobody', (typed, mainland) => {
  expect(isRecipient(typed, mainland)).toBe(false)
})
