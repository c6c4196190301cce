/** A part of a recording, in milliseconds from its start. */
export type Stretch = readonly [begin: number, end: number]

/** In the order of time, with those that touch made one. */
export function joined(stretches: readonly Stretch[]): Stretch[] {
  const all: Stretch[] = []
  for (const [begin, end] of stretches.toSorted(([one], [other]) => one - other)) {
    const last = all.at(-1)
    if (last && begin <= last[1]) all[all.length - 1] = [last[0], Math.max(last[1], end)]
    else all.push([begin, end])
  }
  return all
}

/** What none of them covers until an end. */
export function between(stretches: readonly Stretch[], end: number): Stretch[] {
  const all = joined([...stretches, [end, Infinity]])
  return all
    .map(([begin], index): Stretch => [all[index - 1]?.[1] ?? 0, Math.min(begin, end)])
    .filter((stretch) => stretch[0] < stretch[1])
}
