/*
 * Checks that stored choices are taken over and new ones stored. Loading works only once, so
 * everything is put into storage before that one call.
 */
import { expect, test } from 'vitest'
import { readStorage, writeStorage } from '@/platform/storage'
import {
  agentInputPreferences,
  agentWebSearchPreference,
  loadAgentInputPreferences,
} from './agentPreferences'

test('what was chosen last is chosen again, unless nobody knows it any more', () => {
  writeStorage('agent:lastThinkingStrength', 'medium')
  writeStorage('agent:lastModelCode', 'one')
  writeStorage('agent:lastInputMode', 'voice')
  writeStorage('agent:webSearchEnabled', '0')
  loadAgentInputPreferences()
  expect(agentInputPreferences).toMatchObject({
    thinkingStrength: 'fast',
    modelCode: 'one',
    voiceMode: true,
  })
  // Only the text "false" switches web search off, so "0" leaves it on.
  expect(agentWebSearchPreference.enabled).toBe(true)
  // "medium" is no known strength: the default stays and the stored text is removed.
  expect(readStorage('agent:lastThinkingStrength')).toBe('')

  agentInputPreferences.persistModel('')
  expect(readStorage('agent:lastModelCode')).toBe('')
  agentWebSearchPreference.persist(false)
  expect(readStorage('agent:webSearchEnabled')).toBe('false')
})
