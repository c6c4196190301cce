/*
 * Loads a Word document, shows it in the page and turns it into a PNG or PDF when the app asks.
 * One load serves all of this: `showDocument` starts it, and display and exports wait for the same
 * promise. The exports measure copies of the article inside this page, which needs the document's
 * styles to be in place. Results and failures of an export go back to the app as messages through
 * `answer`.
 */
import type { Text } from '../../../../src/texts.ts'
import { offerToApp, tellApp } from '../appCalls.ts'
import { dataUrl } from '../base64.ts'
import { languageOf } from '../language.ts'
import { showNote } from '../note.ts'
import { pdfOf, type PdfPage } from './pdf.ts'
import { drawSheets, drawWhole } from './sheets.ts'
import { readWordDocument, type WordDocument } from './wordDocument.ts'

/** Shows the Word document at the address, and makes other files of it. */
export async function showDocument(address: string) {
  // Not awaited here, so that the functions are on offer before the document has arrived. An early
  // call simply waits, and if loading fails it is answered with a failure.
  const reading = load(address)
  offerToApp({
    exportMeetingTemplatePng: () =>
      answer('export-template-png', async () => {
        return (await drawWhole(await reading)).toDataURL('image/png')
      }),
    exportMeetingTemplatePdf: () =>
      answer('export-template-pdf', async () => {
        return dataUrl('application/pdf', await pdfFile(await reading))
      }),
  })

  try {
    const { article, styles } = await reading
    const style = document.createElement('style')
    style.textContent = styles
    // The language is judged from the text itself and set before the article is shown, so that the
    // browser can pick fitting fonts.
    article.lang = languageOf(article.textContent ?? '')
    document.body.className = 'document'
    // Replaces the whole body. The styles go in together with the article, so it is not drawn
    // without them.
    document.body.replaceChildren(style, article)
  } catch {
    // A failed load and a file that can't be read end up here alike. Losing the network is one
    // possible cause, so the page loads anew once the browser is online again.
    showNote(unreadable)
    addEventListener('online', () => location.reload())
  }
}

async function load(address: string): Promise<WordDocument> {
  // Accepts full http and https addresses only. A relative path, `data:` or `blob:` is refused
  // before anything is fetched.
  if (!/^https?:\/\//i.test(address)) throw new Error('This is no address of a document')
  const file = await fetch(address, { credentials: 'omit', referrerPolicy: 'no-referrer' })
  // `fetch` fails only when no response comes at all. Without this check, the text of a 404 page
  // would be read as a Word file.
  if (!file.ok) throw new Error(`The document was not sent: ${file.status}`)
  return readWordDocument(await file.arrayBuffer())
}

/**
 * Sends what `make` gives under `type`. All failures share one message without a cause, so the app
 * can't tell from it which export failed.
 */
async function answer(type: string, make: () => Promise<string>) {
  try {
    tellApp(type, await make())
  } catch {
    tellApp('export-template-failed')
  }
}

/**
 * CSS has 96px to an inch and a PDF 72 points, so a sheet 800px wide becomes 600 points.
 */
const pointsPerPixel = 0.75

async function pdfFile(source: WordDocument) {
  const { width, height } = source.paper
  // Each sheet has to be turned into JPEG bytes before this callback ends, because `drawSheets`
  // empties the canvas right after it. The page size comes from the paper and not from the canvas,
  // so it doesn't depend on how many pixels were drawn.
  const pages = await drawSheets(source, async (sheet): Promise<PdfPage> => {
    // `toBlob` reports a failure by handing over null, not by throwing. The error below passes
    // that on to `answer`.
    const picture = await new Promise<Blob | null>((done) => sheet.toBlob(done, 'image/jpeg', 0.9))
    if (!picture) throw new Error('There is no room for the picture')
    return {
      picture: new Uint8Array(await picture.arrayBuffer()),
      pixels: [sheet.width, sheet.height],
      size: [width * pointsPerPixel, height * pointsPerPixel],
    }
  })
  return pdfOf(pages)
}

const unreadable: Text = [
  '无法显示这份文档',
  '無法顯示這份文件',
  'This document can’t be shown',
  'この文書は表示できません',
]
