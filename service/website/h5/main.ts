/*
 * Sets the page's language, then shows the mind map or the document, as the route in the address's
 * hash says.
 */
import { localeFor } from '../../../src/texts.ts'
import { showDocument } from './document/page.ts'
import { showMindMap } from './mindMap/page.ts'

document.documentElement.lang = localeFor(navigator.language)

const [route, query = ''] = location.hash.slice(1).split('?')
if (route === '/xmind-v2') showMindMap()
if (route === '/meeting-template') {
  void showDocument(new URLSearchParams(query).get('content') ?? '')
}
