import { writePdf } from './pdfFile.ts'
import { writeWord } from './wordFile.ts'

/** Those that take their time with a long document. */
export const writers = { word: writeWord, pdf: writePdf }
