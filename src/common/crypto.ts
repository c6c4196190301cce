const shift = 3

/** Makes a text of plain letters and digits unlike itself. It keeps nothing secret. */
export function simpleEncrypt(text: string): string {
  return btoa(text.replace(/./g, (character) => shifted(character)))
}

function shifted(character: string) {
  return String.fromCharCode(character.charCodeAt(0) + shift)
}
