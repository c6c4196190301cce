import { locales, textIn, type Text } from '../../../src/texts.ts'

/** Says in place of the page's content why there is none. */
export function showNote(text: Text) {
  const { lang } = document.documentElement
  const note = document.createElement('p')
  note.className = 'note'
  note.textContent = textIn(locales.find((locale) => locale === lang) ?? 'en-US', text)
  document.body.replaceChildren(note)
}
