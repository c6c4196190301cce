/*
 * Checks that a device id lasts once made, and that ids made in quick succession are distinct.
 */
import { expect, test } from 'vitest'
import { readStorage } from '@/platform/storage'
import { timeRandomId, visitorDeviceId } from './ids'

test('a phone keeps the id that it gave itself', () => {
  const id = visitorDeviceId()
  // The prefix plus 13 characters makes 17 in all.
  expect(id).toMatch(/^uvid[0-9a-z]{13}$/)
  expect(readStorage('u_vid')).toBe(id)
  expect(visitorDeviceId()).toBe(id)
})

test('ids made at the same moment differ', () => {
  // A Set drops duplicates, so one repeated id would give 99.
  expect(new Set(Array.from({ length: 100 }, timeRandomId)).size).toBe(100)
})
