/** Between the target of a badge and the list of all badges in its paragraph. */
const inlineGroupMarker = '?inline-group='

/** What tells a badge's target which others stand beside it; "" when it stands alone. */
export function groupSuffix(badgeTargets: readonly string[]): string {
  const group = [...new Set(badgeTargets)]
  return group.length > 1 ? inlineGroupMarker + encodeURIComponent(JSON.stringify(group)) : ''
}

/** The target of a tapped badge, with all that stand in its paragraph. */
export function readGroup(link: string): { target: string; group: unknown[] } {
  const [target = '', suffix = ''] = link.split(inlineGroupMarker)
  try {
    const group: unknown = JSON.parse(decodeURIComponent(suffix))
    return { target, group: Array.isArray(group) ? group : [] }
  } catch {
    return { target, group: [] }
  }
}
