/*
 * Checks that choosing or dropping imports moves both of their values together and leaves the
 * other sources in their order.
 */
import { expect, test } from 'vitest'
import { toggleSource } from './sortOptions'

test('what other apps sent counts as imported', () => {
  const sources = toggleSource(['recording', 'network'], 'upload')
  expect(sources).toEqual(['recording', 'network', 'share_upload', 'upload'])
  expect(toggleSource(sources, 'upload')).toEqual(['recording', 'network'])
  expect(toggleSource(sources, 'network')).toEqual(['recording', 'share_upload', 'upload'])
})
