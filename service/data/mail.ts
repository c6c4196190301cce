import { randomUUID } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createTransport } from 'nodemailer'
import { oneLine, printable } from '../documents/printable.ts'
import { typeOf } from '../sendFile.ts'
import type { World } from '../world.ts'

interface Mail {
  to: string
  subject: string
  text: string
  attachment: { name: string; contents: Buffer }
}

const post = createTransport({ streamTransport: true, buffer: true, newline: 'windows' })

/** No e-mail leaves this machine: it lies in the data folder, where every mail program can open it. */
export async function sendMail(world: World, { to, subject, text, attachment }: Mail) {
  const { name: filename, contents: content } = attachment
  const { message } = await post.sendMail({
    from: { name: 'Voxiny', address: 'no-reply@voxiny.example' },
    to: { name: '', address: to },
    subject: oneLine(subject),
    text,
    // With their charset: some mail programs guess a wrong one for texts.
    attachments: [{ filename: oneLine(filename), content, contentType: typeOf(filename) }],
  })
  await mkdir(world.mailFolder, { recursive: true, mode: 0o700 })
  const path = join(world.mailFolder, `${randomUUID()}.eml`)
  await writeFile(path, message as Buffer, { mode: 0o600, flag: 'wx', flush: true })
  world.tell(`E-mail to ${printable(to)}: “${oneLine(subject)}”, in ${path}`)
}
