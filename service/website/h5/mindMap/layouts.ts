import type { Box } from './boxes.ts'

/** How a map spreads out: to the right, to both sides, or downwards. */
export const layouts = ['right', 'both', 'down'] as const
export type Layout = (typeof layouts)[number]

const betweenLevels = { right: 44, both: 44, down: 40 }
const betweenTopics = 14
/** A topic of many stands near its first ones, so that a phone shows them together. */
const mostBefore = { right: 260, both: 260, down: 190 }

/** Gives each box its place, the root's middle being at 0, 0. */
export function arrange(root: Box, layout: Layout) {
  const isDown = layout === 'down'
  const rooms = new Map<Box, number>()
  root.x = -root.width / 2
  root.y = -root.height / 2
  if (layout === 'both') {
    const [right, left] = halves()
    spread(root, right, 1)
    spread(root, left, -1)
  } else {
    spread(root, root.children, 1)
  }

  /** Places topics side by side, about the middle of the one that they belong to. */
  function spread(owner: Box, children: Box[], direction: 1 | -1) {
    const middle = isDown ? owner.x + owner.width / 2 : owner.y + owner.height / 2
    let start = middle - Math.min(roomOf(children) / 2, roomBefore(owner))
    for (const child of children) {
      const room = roomFor(child)
      if (isDown) {
        child.x = start + roomBefore(child) - child.width / 2
        child.y = owner.y + owner.height + betweenLevels.down
      } else {
        child.x =
          direction > 0
            ? owner.x + owner.width + betweenLevels[layout]
            : owner.x - betweenLevels[layout] - child.width
        child.y = start + roomBefore(child) - child.height / 2
      }
      spread(child, child.children, direction)
      start += room + betweenTopics
    }
  }

  /** From where its room begins to the middle of a topic. */
  function roomBefore(box: Box): number {
    const own = isDown ? box.width : box.height
    return Math.max(own / 2, Math.min(roomFor(box) / 2, mostBefore[layout]))
  }

  /** What a topic takes up together with all that hangs on it. */
  function roomFor(box: Box): number {
    const known = rooms.get(box)
    if (known !== undefined) return known
    const room = Math.max(isDown ? box.width : box.height, roomOf(box.children))
    rooms.set(box, room)
    return room
  }

  function roomOf(boxes: Box[]) {
    const gaps = Math.max(0, boxes.length - 1) * betweenTopics
    return boxes.reduce((sum, box) => sum + roomFor(box), gaps)
  }

  /** The first branches stand on the right, the rest on the left, about as many on each side. */
  function halves(): [Box[], Box[]] {
    const half = roomOf(root.children) / 2
    let sum = 0
    const right = root.children.filter((child) => {
      const middle = sum + roomFor(child) / 2
      sum += roomFor(child) + betweenTopics
      return middle <= half
    })
    return [right, root.children.slice(right.length)]
  }
}

export function everyBox(root: Box): Box[] {
  return [root, ...root.children.flatMap(everyBox)]
}

export function edgesOf(boxes: Box[]) {
  let [left, top, right, bottom] = [0, 0, 0, 0]
  for (const { x, y, width, height } of boxes) {
    left = Math.min(left, x)
    top = Math.min(top, y)
    right = Math.max(right, x + width)
    bottom = Math.max(bottom, y + height)
  }
  return { left, top, right, bottom }
}
