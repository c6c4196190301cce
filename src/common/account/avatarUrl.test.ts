/*
 * Checks which avatars become the placeholder, stay as they are or are joined to the base.
 */
import { expect, test } from 'vitest'
import { resolveAvatarUrl } from './avatarUrl'

test.each([
  ['', '/static/photo-1.jpg'],
  [' /static/photo-1.png ', '/static/photo-1.jpg'],
  ['HTTPS://else.where/7.png', 'HTTPS://else.where/7.png'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['avatars/7.png', 'https://images.example/avatars/7.png'],
  ['//avatars/7.png', 'https://images.example/avatars/7.png'],
])('the avatar %j is found at %s', (avatar, address) => {
  // The base's two closing slashes and a name's leading ones shrink to one.
  expect(resolveAvatarUrl(avatar, 'https://images.example//')).toBe(address)
})
