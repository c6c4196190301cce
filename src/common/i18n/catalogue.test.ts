/*
 * Runs every message of every language through the placeholder lookup and expects no brace to be
 * left over.
 */
import { expect, test } from 'vitest'
import { fillIn } from '@/texts'
import type { Catalogue } from './catalogue'
import { messageCatalogues } from './messages'

test('every brace belongs to a placeholder that the lookup fills', () => {
  // The type check in section compares only the names of well-formed placeholders, so a stray
  // brace, or full-width ones used in all four languages, would pass it and is caught here.
  const texts = Object.values(messageCatalogues()).flatMap(textsIn)
  expect(texts.filter((text) => /[{}｛｝]/.test(fillIn(text)))).toEqual([])
})

function textsIn(catalogue: Catalogue): string[] {
  // flatMap keeps a string as one element and spreads the list of a nested catalogue, so any depth
  // ends in one flat list.
  return Object.values(catalogue).flatMap((entry) =>
    typeof entry === 'string' ? entry : textsIn(entry),
  )
}
