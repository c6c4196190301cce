/**
 * Types the part of PathKit that the icon scripts touch. Loading needs the WebAssembly bytes and
 * resolves to a kit, which makes paths and holds the constants for joining and stroking them.
 * Those constants are unknown, so callers can just hand them on.
 */
declare module 'pathkit-wasm/bin/pathkit.js' {
  export type PathCommand = [verb: number, ...numbers: number[]]

  export interface Path {
    copy(): Path
    op(other: Path, operation: unknown): Path
    simplify(): Path
    stroke(options: { width: number; cap: unknown; join: unknown }): Path
    transform(...matrix: number[]): Path
    toCmds(): PathCommand[]
    delete(): void
  }

  export interface PathKit {
    NewPath(): Path
    FromSVGString(data: string): Path
    PathOp: { UNION: unknown; DIFFERENCE: unknown }
    StrokeCap: { ROUND: unknown }
    StrokeJoin: { ROUND: unknown }
  }

  export default function init(options: { wasmBinary: Uint8Array }): Promise<PathKit>
}
