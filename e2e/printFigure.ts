import { bench } from 'vitest'

/** Prints what was measured before: a benchmark whose steps take just so long. */
export function printFigure(name: string, steps: readonly number[]) {
  let clock = 0
  let step = 0
  bench(
    `${name}, on a phone four times slower`,
    () => void (clock += steps[step++ % steps.length] ?? 0),
    {
      now: () => clock,
      iterations: steps.length,
      time: 0,
      warmupIterations: 0,
      warmupTime: 0,
    },
  )
}
