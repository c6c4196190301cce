/** Whole numbers with single dots between them, such as "2.3.4". */
export function isNumericVersion(text: string): boolean {
  return (
    /^\d+(\.\d+)*$/.test(text) && text.split('.').every((group) => Number.isSafeInteger(+group))
  )
}

/** "5.31" of "5.31-beta.2"; "" when the text begins with no number. */
export function numericVersionPrefix(text: string): string {
  return /^\d+(\.\d+)*/.exec(text)?.[0] ?? ''
}

/**
 * Above 0 when the first one is newer, 0 when they mean the same. A missing number counts as 0; one
 * that can't be read decides nothing.
 */
export function compareVersions(first: string, second: string): number {
  const [groups, others] = [first.split('.'), second.split('.')]
  for (let at = 0; at < Math.max(groups.length, others.length); at++) {
    const difference = Math.sign(parseInt(groups[at] ?? '0') - parseInt(others[at] ?? '0'))
    if (difference) return difference
  }
  return 0
}
