/*
 * Checks that answers of the service reach the shared state of the store, and that a failed or odd
 * answer leaves the earlier values alone. Both request functions are spies over the real ones: a
 * test sets the answers it needs, and other calls go through to the real implementation.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '@/common/request'
import { trackingTopic } from '@/common/tracking/trackingSettings'
import { request, type HttpResult } from '@/platform/http/request'
import {
  appState,
  audioLanguages,
  fetchAudioLanguages,
  loadPublicInfo,
  loadRemoteConfig,
  publicInfo,
} from './appStore'

vi.mock('@/common/request', { spy: true })
vi.mock('@/platform/http/request', { spy: true })

beforeEach(() => {
  vi.mocked(apiRequest).mockReset()
  vi.mocked(request).mockReset()
})

function answerOf(data: unknown, statusCode = 200): HttpResult {
  return { answered: true, statusCode, header: () => '', data }
}

test('the service tells what it offers, and a failure later on takes nothing away', async () => {
  await Promise.all([loadPublicInfo(), fetchAudioLanguages()])
  expect(publicInfo.supported_transcript_languages_switch).toBe(true)
  expect(publicInfo.supported_network_platforms).toContain('youtube')
  expect(audioLanguages.value).toContainEqual({ code: 'ja', label: '日本語', tips: undefined })

  // publicInfo is changed in place and has to be copied; the list of languages is replaced as a
  // whole, so the reference is enough.
  const before = [{ ...publicInfo }, audioLanguages.value]
  vi.mocked(apiRequest).mockResolvedValue({ code: 500, message: '', data: { list: [] } })
  await Promise.all([loadPublicInfo(), fetchAudioLanguages()])
  expect([publicInfo, audioLanguages.value]).toEqual(before)
})

test('the remote configuration is taken from the service, unless there is none', async () => {
  vi.mocked(request).mockResolvedValueOnce(answerOf({ onboardingSkipNumber: 9 }, 404))
  await loadRemoteConfig()
  expect(appState.config.onboardingSkipNumber).toBe(1)

  // The single mocked answer is used up, so this load makes a real request. The 3 differs from the
  // initial 1, which shows that a configuration was read.
  await loadRemoteConfig()
  expect(appState.config).toEqual({
    isOnboardingLogin: false,
    isOnboardingSkip: false,
    onboardingSkipNumber: 3,
  })
})

test('the remote configuration moves the analytics of its region as far as it names a place', async () => {
  const before = { ...trackingTopic() }
  const there = { endpoint: '', topicId: 'another', projectId: 7 }
  // The rows build on each other. A list in place of an object, or the other region's entry, moves
  // nothing; then only the topic is taken, not the numeric project; a sign-in page leaves that
  // topic as it is. The text "true" doesn't switch a flag on.
  for (const [config, topicId] of [
    [{ overseasTrackingConfig: [there], mainlandTrackingConfig: there }, before.topicId],
    [{ overseasTrackingConfig: there, isOnboardingSkip: 'true' }, 'another'],
    ['<h1>Sign in to this network</h1>', 'another'],
  ]) {
    vi.mocked(request).mockResolvedValueOnce(answerOf(config))
    await loadRemoteConfig()
    expect(trackingTopic()).toEqual({ ...before, topicId })
    expect(appState.config.isOnboardingSkip).toBe(false)
  }
})
