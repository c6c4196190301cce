/*
 * Checks where the analytics of a region go, with the region and the host settings mocked.
 * Overrides change settings that the module keeps, so the mainland has to be checked before the
 * first one is applied.
 */
import { expect, test, vi } from 'vitest'
import { localServiceAddress } from '@/platform/localService'
import { currentRegion } from '../region'
import { applyTrackingOverrides, trackingTopic } from './trackingSettings'

vi.mock('../region', { spy: true })
vi.mock(import('@/config/settings'), async (settings) => ({
  ...(await settings()),
  hostSettings: { mainland: { api: 'https://api.example.com/' }, international: {} },
}))

test('the local service takes its own analytics, and never those of another backend', () => {
  vi.mocked(currentRegion).mockReturnValue('international')
  expect(trackingTopic()?.endpoint).toBe(`${localServiceAddress()}/hosts/international/logs`)

  vi.mocked(currentRegion).mockReturnValue('mainland')
  expect(trackingTopic()).toBeUndefined()
  const topic = { endpoint: 'https://logs.example.com', projectId: 'p', topicId: 't' }
  applyTrackingOverrides({ mainlandTrackingConfig: topic })
  expect(trackingTopic()).toEqual(topic)
  // Each field is taken on its own: the http endpoint is refused, "p2" replaces "p", and the
  // missing topic id leaves "t".
  const unencrypted = { endpoint: 'http://logs.example.com', projectId: 'p2' }
  applyTrackingOverrides({ mainlandTrackingConfig: unencrypted })
  expect(trackingTopic()).toEqual({ ...topic, projectId: 'p2' })
})
