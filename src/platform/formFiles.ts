import { withExtension } from './soundTypes'

const pieceSize = 4 * 2 ** 20

/**
 * The files of a form as browsers post it. Each is a part of the form's own bytes: nothing is copied,
 * and no more than a few megabytes are in memory. Rejects when the form can't be read to its end, or
 * has no files.
 */
export async function filesInForm(form: Blob): Promise<File[]> {
  const [boundary = ''] = (await form.slice(0, 200).text()).split('\r\n', 1)
  if (!boundary) throw new Error('there is no form')
  const files: File[] = []
  let start = boundary.length
  for (const end of await findAll(`\r\n${boundary}`, form)) {
    const head = await headAt(start, form)
    const name = nameIn(head)
    const content = form.slice(start + bytesOf(head).length + 4, end)
    if (name !== undefined) files.push(new File([content], name))
    start = end + boundary.length + 2
  }
  const isWhole = (await form.slice(start, start + 2).text()) === '--'
  if (!isWhole || !files.length) throw new Error('the form broke off or has no files')
  return files
}

/** What the first file is called; undefined when the form doesn't begin with one. Takes no time. */
export async function firstNameInForm(form: Blob): Promise<string | undefined> {
  return nameIn(await headAt(0, form))
}

/** What stands before the content of a part. */
async function headAt(start: number, form: Blob) {
  const [head = ''] = (await form.slice(start, start + 10_000).text()).split('\r\n\r\n', 1)
  return head
}

function nameIn(head: string) {
  const name = /filename="([^"]*)"/.exec(head)?.[1]?.replaceAll('%22', '"')
  const type = /^content-type: *([^\s;]+)/im.exec(head)?.[1] ?? ''
  return name === undefined ? undefined : withExtension(name, type)
}

/** Every place where the text begins. */
async function findAll(text: string, form: Blob): Promise<number[]> {
  const wanted = bytesOf(text)
  const found: number[] = []
  for (let from = 0; from < form.size; from += pieceSize) {
    // The text may lie across two pieces.
    const piece = form.slice(from, from + pieceSize + wanted.length - 1)
    const bytes = new Uint8Array(await piece.arrayBuffer())
    let at = find(wanted, bytes)
    for (; at >= 0; at = find(wanted, bytes, at + 1)) found.push(from + at)
  }
  return found
}

function find(wanted: Uint8Array, bytes: Uint8Array, from = 0): number {
  const [first = 0] = wanted
  let at = bytes.indexOf(first, from)
  while (at >= 0 && wanted.some((byte, index) => byte !== bytes[at + index])) {
    at = bytes.indexOf(first, at + 1)
  }
  return at
}

const bytesOf = (text: string) => new TextEncoder().encode(text)
