/** A file that somebody chose and that is gone before it is read. */
export async function unreadableFile(name: string): Promise<File> {
  const folder = await navigator.storage.getDirectory()
  const handle = await folder.getFileHandle(name, { create: true })
  const writable = await handle.createWritable()
  await writable.write('words')
  await writable.close()
  const file = await handle.getFile()
  await folder.removeEntry(name)
  return file
}
