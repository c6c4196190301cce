/*
 * Checks the storage editor's functions against the real storage module: values survive being
 * opened and saved, typed text turns into the expected type, and the list of previews hides
 * logins. The token entry is written and removed through the editor and then read back from the
 * session store.
 */
import { expect, test } from 'vitest'
import { readStorage, writeStorage } from '@/platform/storage'
import { storedUserToken } from '@/store/workspaceSession'
import {
  removeStorageEntry,
  saveEditedStorageValue,
  storageEntries,
  storedJson,
} from './storageEntries'

// Strings such as "42" and "true" open with their JSON quotes, which is what keeps them from
// coming back as a number or a boolean.
test.each([{ a: [1] }, [1, 'x'], true, false, 42, -0.5, 'text', '42', 'true', '{"a":1}', ' "x" '])(
  'a stored value that is saved as it was opened stays the same: %j',
  (value) => {
    writeStorage('edited', value)
    saveEditedStorageValue('edited', storedJson('edited'))
    expect(readStorage('edited')).toEqual(value)
  },
)

// Text becomes a number only if the number prints the same again: "1.0" would print as "1" and
// "1e3" as "1000", so both stay text.
test.each([
  [' 42 ', 42],
  ['1.0', '1.0'],
  ['1e3', '1e3'],
  ['Infinity', 'Infinity'],
  [' a text ', ' a text '],
  ['{"a":', '{"a":'],
  ['"open', '"open'],
])('what somebody types becomes a value: %j', (text, value) => {
  saveEditedStorageValue('edited', text)
  expect(readStorage('edited')).toBe(value)
})

test('the list shows long values in part, and no login', () => {
  const session = { adminToken: 'of the developer', adminUserId: 'u1', targetUserId: 'u2' }
  writeStorage('voxiny.admin_impersonation.session.v1', JSON.stringify(session))
  writeStorage('long', 'x'.repeat(200))
  writeStorage('empty', '')
  saveEditedStorageValue('token', 'of the user')
  expect(storedUserToken()).toBe('of the user')

  const previews = Object.fromEntries(storageEntries().map(({ key, preview }) => [key, preview]))
  // The opening quote of the JSON text counts towards the 120 characters, which leaves room for
  // 119 of the letters.
  expect(previews).toMatchObject({ long: `"${'x'.repeat(119)}…`, empty: '(空)' })
  // Finding the user id shows that the session entry is listed with only its token masked, not
  // dropped.
  expect(JSON.stringify(previews)).toContain('u2')
  expect(JSON.stringify(previews)).not.toMatch(/of the (user|developer)/)

  removeStorageEntry('token')
  expect(storedUserToken()).toBe('')
})
