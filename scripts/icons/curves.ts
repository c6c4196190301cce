/*
 * Turns path commands into closed contours made of lines and quadratic curves. readContours
 * follows the commands with the current point and the start of the open contour, and passes conics
 * and cubics to functions that halve a curve until a single quadratic is close enough.
 * Neighbouring pieces share their end points, so a contour stays unbroken.
 */
import type { PathCommand } from 'pathkit-wasm/bin/pathkit.js'

export interface Point {
  x: number
  y: number
}

/** Without a control point, it is a straight line. */
export interface Curve {
  control?: Point
  end: Point
}

/** A closed shape: it starts where its last curve ends. */
export type Contour = Curve[]

/** How the engine numbers its commands. */
const verbs = { move: 0, line: 1, quadratic: 2, conic: 3, cubic: 4, close: 5 }

/** The furthest that a drawn curve may lie from the true one, in units of the font. */
const tolerance = 0.2

/** TrueType knows only quadratic curves: everything else is approximated by several of them. */
export function readContours(commands: PathCommand[]): Contour[] {
  const contours: Contour[] = []
  let contour: Contour = []
  let start: Point = { x: 0, y: 0 }
  let at = start
  for (const [verb, ...numbers] of commands) {
    const points = pointsOf(numbers)
    const [first = start, second = at, third = at] = points
    if (verb === verbs.move) {
      // The list is added while still empty: the commands that follow fill this same array.
      contours.push((contour = []))
      start = first
    } else if (verb === verbs.line) contour.push({ end: first })
    else if (verb === verbs.quadratic) contour.push({ control: first, end: second })
    else if (verb === verbs.conic) contour.push(...conicToQuads(at, first, second, numbers[4] ?? 1))
    else if (verb === verbs.cubic) contour.push(...cubicToQuads(at, first, second, third))
    else if (verb === verbs.close && distance(at, start) > 0) contour.push({ end: start })
    // A close command has no points, so the next one continues from the start of the contour.
    at = points.at(-1) ?? start
  }
  return contours
}

function conicToQuads(start: Point, control: Point, end: Point, weight: number): Curve[] {
  // Times the distance from the control point to the middle of the chord, this is how far the
  // conic's midpoint lies from that of the plain quadratic. Weight 1 gives 0, as such a conic is a
  // quadratic; a quarter circle's 0.707 gives about 0.086.
  const flatness = Math.abs(1 - weight) / (1 + weight) / 2
  if (flatness * distance(control, middle(start, end)) < tolerance) return [{ control, end }]
  const before = mix(start, control, weight / (1 + weight))
  const after = mix(end, control, weight / (1 + weight))
  const half = middle(before, after)
  // Each half gets a weight closer to 1, such as 0.924 after 0.707, so the halves flatten and the
  // recursion ends.
  const halfWeight = Math.sqrt((1 + weight) / 2)
  return [
    ...conicToQuads(start, before, half, halfWeight),
    ...conicToQuads(half, after, end, halfWeight),
  ]
}

function cubicToQuads(start: Point, first: Point, second: Point, end: Point): Curve[] {
  // If the cubic is really a quadratic, both estimates meet at its control point. Otherwise the
  // curve made from their middle is off by about a tenth of their gap, so a gap below 2 units
  // passes.
  const fromStart = mix(start, first, 1.5)
  const fromEnd = mix(end, second, 1.5)
  if (distance(fromStart, fromEnd) / 10 < tolerance) {
    return [{ control: middle(fromStart, fromEnd), end }]
  }
  const inner = middle(first, second)
  const [before, after] = [middle(start, first), middle(second, end)]
  const [beforeHalf, afterHalf] = [middle(before, inner), middle(inner, after)]
  const half = middle(beforeHalf, afterHalf)
  return [
    ...cubicToQuads(start, before, beforeHalf, half),
    ...cubicToQuads(half, afterHalf, after, end),
  ]
}

function pointsOf(numbers: number[]): Point[] {
  const points: Point[] = []
  // Only whole pairs become points: a conic's fifth number, its weight, is left out.
  for (let i = 0; i + 1 < numbers.length; i += 2) {
    points.push({ x: numbers[i] ?? 0, y: numbers[i + 1] ?? 0 })
  }
  return points
}

function middle(a: Point, b: Point) {
  return mix(a, b, 0.5)
}

function mix(a: Point, b: Point, share: number): Point {
  return { x: a.x + (b.x - a.x) * share, y: a.y + (b.y - a.y) * share }
}

function distance(a: Point, b: Point) {
  return Math.hypot(a.x - b.x, a.y - b.y)
}
