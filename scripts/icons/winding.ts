import type { Contour, Point } from './curves.ts'

/**
 * Fonts fill by the direction of their contours: outer ones run clockwise, holes the other way.
 * The contours must not cross each other.
 */
export function windContours(contours: Contour[]): Contour[] {
  const polygons = contours.map((contour) => contour.map(({ end }) => end))
  return contours.map((contour, i) => {
    const polygon = polygons[i] ?? []
    const around = polygons.filter((other) => other !== polygon && isInside(polygon, other))
    const isHole = around.length % 2 === 1
    return isClockwise(polygon) === isHole ? reverse(contour) : contour
  })
}

/** Contours may touch, so a single point would not do. */
function isInside(polygon: Point[], other: Point[]) {
  const inside = polygon.filter((point) => contains(other, point))
  return inside.length > polygon.length / 2
}

function contains(polygon: Point[], { x, y }: Point) {
  let isWithin = false
  for (const [a, b] of edges(polygon)) {
    if (a.y > y === b.y > y) continue
    if (x < a.x + ((y - a.y) / (b.y - a.y)) * (b.x - a.x)) isWithin = !isWithin
  }
  return isWithin
}

function isClockwise(polygon: Point[]) {
  const area = edges(polygon).reduce((sum, [a, b]) => sum + a.x * b.y - b.x * a.y, 0)
  return area < 0
}

function edges(polygon: Point[]): [Point, Point][] {
  return polygon.map((point, i) => [polygon.at(i - 1) ?? point, point])
}

function reverse(contour: Contour): Contour {
  return contour
    .map(({ control }, i) => ({
      control,
      end: contour.at(i - 1)?.end ?? { x: 0, y: 0 },
    }))
    .toReversed()
}
