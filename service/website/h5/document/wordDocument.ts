import { renderAsync } from 'docx-preview'

/** For phones: whoever wrote the document had a sheet of paper in mind. */
const narrowStyles = `
  .docx { font-family: system-ui, sans-serif; line-break: strict; overflow-wrap: anywhere; }
  .docx table { width: 100% !important; }
  .docx img { max-width: 100%; height: auto; }
  .docx p::before { display: inline-block; min-width: 18pt; text-indent: 0; }
`

/** A Word document as an article with its styles, and the sheet that it is written for, in px. */
export interface WordDocument {
  article: HTMLElement
  styles: string
  paper: { width: number; height: number; margin: number }
}

export async function readWordDocument(contents: ArrayBuffer): Promise<WordDocument> {
  const sheets = document.createElement('div')
  const styles = document.createElement('div')
  await renderAsync(contents, sheets, styles, {
    inWrapper: false,
    breakPages: false,
    ignoreFonts: true,
    renderAltChunks: false,
    // Pictures of the page could load nothing from other addresses.
    useBase64URL: true,
  })
  const article = document.createElement('article')
  article.className = 'docx'
  article.append(
    ...[...sheets.querySelectorAll('section > article')].flatMap((part) => [...part.childNodes]),
  )
  const [sheet] = sheets.querySelectorAll('section')
  return { article, styles: (styles.textContent ?? '') + narrowStyles, paper: paperOf(sheet) }
}

const a4 = { width: 794, height: 1123, margin: 76 }
const pixelsPerPoint = 4 / 3

function paperOf(sheet: HTMLElement | undefined): WordDocument['paper'] {
  const read = (length = '') => Math.round(Number.parseFloat(length) * pixelsPerPoint)
  const { width, minHeight, paddingLeft } = sheet?.style ?? {}
  const paper = { width: read(width), height: read(minHeight), margin: read(paddingLeft) }
  return paper.width > 0 && paper.height > 0 && paper.margin >= 0 ? paper : a4
}
