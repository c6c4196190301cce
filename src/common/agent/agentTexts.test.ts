/*
 * Checks which words a failure is told in, and which table of texts a language gets.
 */
import { expect, it } from 'vitest'
import type { AgentFailure } from './agentRecords'
import { agentErrorText, agentErrorTextOr, selectAgentTexts } from './agentTexts'

const copy = selectAgentTexts('en-US')

// Each row has a failure, what agentErrorText says, and what agentErrorTextOr says with 'fallback'
// at hand. The forbidden row with a message shows where the two part.
it.each([
  [{ kind: '', message: 'ignored' }, '', 'fallback'],
  [{ kind: 'login', message: 'token expired' }, copy.login, copy.login],
  [{ kind: 'uncertain', message: 'gateway' }, copy.uncertain, copy.uncertain],
  [{ kind: 'forbidden', message: 'Ask an owner' }, 'Ask an owner', copy.forbidden],
  [{ kind: 'forbidden', message: '' }, copy.forbidden, copy.forbidden],
  [{ kind: 'failed', message: 'Too long' }, 'Too long', 'fallback'],
  [{ kind: 'failed', message: '' }, copy.failed, 'fallback'],
] satisfies [AgentFailure, string, string][])('tells about %j', (failure, text, other) => {
  expect(agentErrorText(failure, copy)).toBe(text)
  expect(agentErrorTextOr(failure, copy, 'fallback')).toBe(other)
})

it('answers in traditional Chinese where it lacks a language', () => {
  // toBe compares identity: both languages share one table, not two equal ones.
  expect(selectAgentTexts('zh-HK')).toBe(selectAgentTexts('zh-TW'))
  expect(selectAgentTexts('').newChat).toBe('新對話')
})
