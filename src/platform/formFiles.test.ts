import { expect, test } from 'vitest'
import { filesInForm } from './formFiles'

const contentsOf = (files: File[]) =>
  Promise.all(files.map(async (file) => [file.name, await file.text()]))

test('the files of a form are told from its texts, and from all that looks like a boundary', async () => {
  const files = [
    ['talk.mp3', '\r\n--\r\n------WebKitFormBoundary\r\n\r\n--'],
    ['empty.mp3', ''],
    ['会议 "10:30" 100%.m4a', '\r\n\r'],
  ] as const
  const form = new FormData()
  form.append('title', 'filename="none.mp3"')
  for (const [name, content] of files) form.append('files', new File([content], name))
  form.append('text', '')
  expect(await contentsOf(await filesInForm(await new Response(form).blob()))).toEqual(files)
})

test('a boundary is found wherever the form is cut into pieces', async () => {
  for (let missing = 0; missing < 300; missing += 20) {
    const form = new FormData()
    const size = 4 * 2 ** 20 - missing
    form.append('files', new File([new Uint8Array(size)], 'long.mp3'))
    form.append('files', new File(['short'], 'short.mp3'))
    const files = await filesInForm(await new Response(form).blob())
    expect(files.map((file) => file.size)).toEqual([size, 5])
  }
})

test('a form that breaks off, or has no files, is refused', async () => {
  const form = new FormData()
  form.append('files', new File(['first'], 'a.mp3'))
  form.append('files', new File(['second'], 'b.mp3'))
  const whole = await new Response(form).blob()
  await expect(filesInForm(whole.slice(0, whole.size - 60))).rejects.toThrow('broke off')
  form.delete('files')
  await expect(filesInForm(await new Response(form).blob())).rejects.toThrow('no files')
  form.append('text', 'https://example.com')
  await expect(filesInForm(await new Response(form).blob())).rejects.toThrow('no files')
})

test('a name without an extension that the app knows gets the one of its type', async () => {
  const form = new FormData()
  for (const [name, type] of [
    ['Voice 12', 'audio/mpeg'],
    ['Meeting 24.12', 'audio/x-m4a'],
    ['mp4', 'video/mp4'],
    ['talk.WAV', 'audio/mpeg'],
    ['notes.txt', 'text/plain'],
    ['unknown', ''],
  ] as const) {
    form.append('files', new File(['sound'], name, { type }))
  }
  const files = await filesInForm(await new Response(form).blob())
  const names = ['Voice 12.mp3', 'Meeting 24.12.m4a', 'mp4.mp4', 'talk.WAV', 'notes.txt', 'unknown']
  expect(files.map(({ name }) => name)).toEqual(names)
})
