/** Between the target of a badge and the list of all badges in its paragraph. */
export const inlineGroupMarker = '?inline-group='

/** What tells a badge's target which others stand beside it; "" when it stands alone. */
export function groupSuffix(badgeTargets: readonly string[]): string {
  const group = [...new Set(badgeTargets)]
  return group.length > 1 ? inlineGroupMarker + encodeURIComponent(JSON.stringify(group)) : ''
}
