import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import init, { type Path } from 'pathkit-wasm/bin/pathkit.js'
import { type Contour, readContours } from './curves.ts'
import { windContours } from './winding.ts'

const engine = fileURLToPath(import.meta.resolve('pathkit-wasm/bin/pathkit.wasm'))
const kit = await init({ wasmBinary: readFileSync(engine) })

/**
 * Icons are one em wide and high. The baseline runs through their lower part, so that they stand
 * in the middle of the text beside them.
 */
export const em = { size: 960, ascent: 840 }

/** Drawings are made on a square of 24 units. */
const scale = em.size / 24

/**
 * A drawing as a font holds it: a single filled shape, in place of strokes that cross each other.
 * Drawings are made of paths alone, painted in their order; white ones cut out what lies below.
 */
export function outlineDrawing(svg: string): Contour[] {
  const outline = kit.NewPath()
  const [root = '', ...paths] = svg.match(/<(svg|path)[^>]*>/g) ?? []
  for (const path of paths) {
    const paint = (name: string) => attribute(path, name) ?? attribute(root, name) ?? 'none'
    const shape = kit
      .FromSVGString(paint('d'))
      .transform(scale, 0, 0, 0, -scale, em.ascent, 0, 0, 1)
    const width = Number(paint('stroke-width')) * scale
    const stroke = { width, cap: kit.StrokeCap.ROUND, join: kit.StrokeJoin.ROUND }
    add(outline, shape.copy(), paint('fill'))
    add(outline, shape.stroke(stroke), paint('stroke'))
  }
  return windContours(readContours(outline.toCmds()))
}

function add(outline: Path, shape: Path, colour: string) {
  if (colour === 'none') return
  outline.op(shape, colour === '#fff' ? kit.PathOp.DIFFERENCE : kit.PathOp.UNION)
}

function attribute(tag: string, name: string) {
  return new RegExp(` ${name}="([^"]*)"`).exec(tag)?.[1]
}
