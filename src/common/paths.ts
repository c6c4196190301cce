/** The last part of a path, which may come from a system that separates with "\". */
export function fileBaseName(path: string): string {
  return path.replace(/^.*[/\\]/s, '')
}

/** Without its dot; "" when the name has none. */
export function fileExtension(path: string): string {
  const name = fileBaseName(path)
  return name.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : ''
}
