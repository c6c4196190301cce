/**
 * Writes a PDF by hand, with one JPEG filling each page. `pdfOf` gathers the pieces of the file in
 * order and notes at which byte each object begins, since the table at the end has to list those
 * places. Objects are numbered in the order of writing, so the catalog must stay first and the
 * page list second, followed by three objects for each page. `pixels` has to match the JPEG
 * itself, while `size` sets how large the page is. The JPEG bytes go in unchanged, so nothing is
 * compressed again.
 */
export interface PdfPage {
  /** A JPEG. */
  picture: Uint8Array<ArrayBuffer>
  pixels: [width: number, height: number]
  /** In points. */
  size: [width: number, height: number]
}

/** A PDF with a picture on each page. */
export function pdfOf(pages: PdfPage[]): Blob {
  const encoder = new TextEncoder()
  const parts: BlobPart[] = []
  const places: number[] = []
  let length = 0
  // Everything has to pass through here, or `length` and the noted places go wrong. It counts
  // bytes after encoding, not characters.
  const write = (part: string | Uint8Array<ArrayBuffer>) => {
    const bytes = typeof part === 'string' ? encoder.encode(part) : part
    parts.push(bytes)
    length += bytes.length
  }
  const writeObject = (dictionary: string, contents?: string | Uint8Array<ArrayBuffer>) => {
    // The place is noted before the object is written, and the length of the list then gives its
    // number, starting at 1.
    places.push(length)
    write(`${places.length} 0 obj\n${dictionary}\n`)
    if (contents !== undefined) {
      write('stream\n')
      write(contents)
      write('\nendstream\n')
    }
    write('endobj\n')
  }

  write('%PDF-1.4\n')
  // Passed as bytes, because the encoder would turn each value above 0x7f into two bytes.
  write(Uint8Array.of(0x25, 0xe2, 0xe3, 0xcf, 0xd3, 0x0a))
  // Each page is three objects: itself, its picture, and how that stands on it.
  const numberOf = (page: number) => 3 + page * 3
  // With two pages this is "3 0 R 6 0 R". The numbers are worked out ahead, as the list is written
  // before the pages it points to.
  const kids = pages.map((_, page) => `${numberOf(page)} 0 R`).join(' ')
  writeObject('<< /Type /Catalog /Pages 2 0 R >>')
  writeObject(`<< /Type /Pages /Count ${pages.length} /Kids [${kids}] >>`)
  for (const [page, { picture, pixels, size }] of pages.entries()) {
    const number = numberOf(page)
    const [width, height] = size
    // A picture in a PDF is one unit wide and high; this matrix stretches it over the whole page.
    const drawing = `${width} 0 0 ${height} 0 0 cm /Sheet Do`
    writeObject(
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${width} ${height}] ` +
        `/Resources << /XObject << /Sheet ${number + 1} 0 R >> >> /Contents ${number + 2} 0 R >>`,
    )
    writeObject(
      `<< /Type /XObject /Subtype /Image /Width ${pixels[0]} /Height ${pixels[1]} ` +
        `/ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode /Length ${picture.length} >>`,
      picture,
    )
    writeObject(`<< /Length ${drawing.length} >>`, drawing)
  }

  // Has to be taken before the table is written, as `startxref` must point at its first byte.
  const start = length
  // One more than the objects written, because the table begins with an entry for number 0.
  const count = places.length + 1
  // A reader finds entries by counting, so each must be exactly 20 bytes long: ten digits for the
  // place, and a blank before the line break.
  const lines = places.map((place) => `${String(place).padStart(10, '0')} 00000 n \n`).join('')
  write(`xref\n0 ${count}\n0000000000 65535 f \n${lines}`)
  write(`trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`)
  return new Blob(parts)
}
