import { readMarkdown } from './markdown.ts'
import { writePdf } from './pdfFile.ts'
import { writeWord } from './wordFile.ts'

/** Those that take their time with a long text. */
export const backgroundTasks = {
  word: writeWord,
  pdf: writePdf,
  readAll: (texts: string[]) => texts.map(readMarkdown),
}
