/*
 * Checks how the addresses given to a build are accepted and brought into shape. Only the settings
 * object is replaced: `address` stays the real function, and the hosts are worked out from the
 * mocked values as `./hosts` is imported.
 */
import { expect, test, vi } from 'vitest'
import { localServiceAddress } from '@/platform/localService'
import { internationalHosts, mainlandHosts } from './hosts'
import { address } from './settings'

vi.mock(import('./settings'), async (settings) => ({
  ...(await settings()),
  hostSettings: {
    mainland: {
      api: 'https://api.example.com',
      asr: 'https://speech.example.com/',
      images: 'https://images.example.com/app//',
      website: 'https://example.com/',
    },
    international: {},
  },
}))

test('a build can use another backend, whose addresses get the form that callers rely on', () => {
  // The two slashes after "app" shrink to one, and `remoteConfig`, which has no setting, is built
  // on that result.
  expect(mainlandHosts).toMatchObject({
    api: 'https://api.example.com/',
    asr: 'wss://speech.example.com',
    images: 'https://images.example.com/app/',
    remoteConfig: 'https://images.example.com/app/config/config.json',
    website: 'https://example.com',
    h5: `${localServiceAddress()}/hosts/mainland/h5`,
  })
  expect(internationalHosts.api).toBe(`${localServiceAddress()}/hosts/international/api/`)
})

test('tokens leave this machine only encrypted', () => {
  for (const setting of ['https://example.com', 'wss://example.com', 'http://localhost:8080', '']) {
    expect(address(setting)).toBe(setting || undefined)
  }
  // The second one only looks local: what stands before the "@" is user information, and the host
  // is example.com.
  for (const setting of [
    'http://example.com',
    'http://localhost:80@example.com',
    'javascript:alert(1)',
  ]) {
    expect(() => address(setting)).toThrow('https://')
  }
})
