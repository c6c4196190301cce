/*
 * Works out the mark and the level of list paragraphs in a Word document. `readLists` keeps the
 * numbering part and a running count for each list, and returns a function that takes one
 * paragraph's properties. That function counts as it goes, so it has to be called exactly once for
 * each paragraph, in document order. The look of a level is found through `levelOf`.
 */
import { attribute, childOf, childrenOf, numberIn } from './xml.ts'

/** Tells what stands before each paragraph of a list, such as "•" or "2.". */
export function readLists(numbering: Element | undefined) {
  // For each list id, the last number used on each level, the outermost first.
  const counts = new Map<string, number[]>()

  return (properties: Element | undefined): { mark: string; level: number } | undefined => {
    const list = childOf(properties, 'numPr')
    const id = attribute(childOf(list, 'numId'))
    // Word writes the id 0 to take a paragraph out of a list that its style would put it in.
    if (!id || id === '0') return undefined
    const level = numberIn(childOf(list, 'ilvl')) ?? 0

    // Cutting off the deeper levels makes them start anew. After [2, 3], a paragraph on level 0
    // leaves [3], and the next one on level 1 makes it [3, 1].
    const count = (counts.get(id) ?? []).slice(0, level + 1)
    count[level] = (count[level] ?? 0) + 1
    counts.set(id, count)

    const look = levelOf(id, level)
    const form = attribute(childOf(look, 'numFmt'))
    // The bullets alternate by depth, and the character that the document names is not used. A
    // level without a format counts as a bullet too.
    if (!form || form === 'bullet') return { mark: level % 2 ? '◦' : '•', level }
    const pattern = attribute(childOf(look, 'lvlText')) || `%${level + 1}.`
    // Places in the pattern count from 1, levels from 0. With the counts [3, 1], "%1.%2." becomes
    // "3.1."; a level that has had no paragraph yet shows as 1.
    const mark = pattern.replace(/%(\d)/g, (_, place) => String(count[Number(place) - 1] ?? 1))
    return { mark, level }
  }

  // A list doesn't hold its own looks: `num` points to an `abstractNum`, and that holds the
  // levels. If either is missing the result is undefined, and the caller falls back to a bullet.
  function levelOf(id: string, level: number): Element | undefined {
    const list = childrenOf(numbering, 'num').find((num) => attribute(num, 'numId') === id)
    const form = attribute(childOf(list, 'abstractNumId'))
    const levels = childrenOf(numbering, 'abstractNum').find(
      (one) => attribute(one, 'abstractNumId') === form,
    )
    return childrenOf(levels, 'lvl').find((one) => numberIn(one, 'ilvl') === level)
  }
}
