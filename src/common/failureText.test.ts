/*
 * Sends requests through apiRequest to a server that answers oddly, and checks what failureText
 * makes of each outcome: the service's own message where it gave one, otherwise the app's
 * translated text.
 */
import { expect, inject, test, vi } from 'vitest'
import { addressAnswering, type OddAnswer } from '@/testing/oddAnswers'
import { failureText } from './failureText'
import { hostFor } from './hosts'
import { setAppLocale } from './i18n'
import { apiRequest } from './request'

vi.mock(import('./hosts'), async (original) => ({
  ...(await original()),
  hostFor: vi.fn<typeof hostFor>(() => inject('oddServer')),
}))

const noAnswer = '通信できませんでした。ネットワークを確認して、もう一度お試しください。'

test.each<[string, OddAnswer, string]>([
  ['gives its reason', { status: 403, parts: ['{"message":"長すぎます"}'] }, '長すぎます'],
  ['breaks down', { status: 502, parts: ['Bad Gateway'] }, noAnswer],
  ['is something else', { parts: ['<html>'] }, noAnswer],
  ['is gone', { parts: ['{'], end: 'cut' }, noAnswer],
])('a service that %s is explained in the language of the user', async (_, answer, text) => {
  setAppLocale('ja-JP')
  // Only the query is kept, because the host comes from the mocked hostFor.
  const url = new URL(addressAnswering(answer)).search
  expect(failureText(await apiRequest({ url, method: 'GET' }))).toBe(text)
})
