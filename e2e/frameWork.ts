import type { Page } from 'playwright'

interface TraceEvent {
  name: string
  /** The process and the thread. */
  pid: number
  tid: number
  /** In µs, as are the durations. */
  ts: number
  /** Without the time in which other programs had the processor. */
  tdur?: number
  args: { src_func?: string; src_file?: string }
}

/** In µs. */
const frame = 1_000_000 / 60
/** The browser's name for the task that draws one. */
const draws = 'ScheduledActionSendBeginMainFrame'
/** Where the tasks come from that tidy up memory, at times that the browser chooses. */
const tidiesUp = 'v8/src/heap/'

/** What follows when it is known what stands where. */
const painting = new Set([
  'PrePaint',
  'IntersectionObserverController::computeIntersections',
  'Paint',
  'Layerize',
  'Commit',
])

/**
 * How long the page's main thread worked for each frame meanwhile, in ms on a processor that is four
 * times slower. It is calculated: the browser's own slow motion counts other programs as the page's work.
 * What the browser does between frames to tidy up memory doesn't count, and painting only if wanted.
 */
export async function workPerFrame(
  page: Page,
  action: () => Promise<unknown>,
  { paints = true } = {},
): Promise<number[]> {
  const browser = page.context().browser()
  const categories = paints ? ['toplevel'] : ['toplevel', 'devtools.timeline']
  await browser?.startTracing(page, { categories })
  await action()
  const trace: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser?.stopTracing()))
  const events = trace.traceEvents

  const drawing = events.find(({ args }) => args.src_func === draws)
  const tasks = events
    .filter(
      ({ name, pid, tid, args }) =>
        name === 'ThreadControllerImpl::RunTask' &&
        pid === drawing?.pid &&
        tid === drawing.tid &&
        !args.src_file?.startsWith(tidiesUp),
    )
    .toSorted((one, other) => one.ts - other.ts)
  if (!paints)
    leaveOut(
      events.filter(({ name, tid }) => tid === drawing?.tid && painting.has(name)),
      tasks,
    )
  return framesOf(tasks).map((work) => (work / 1000) * 4)
}

/** Takes the time of parts of the tasks from these. */
function leaveOut(parts: readonly TraceEvent[], tasks: readonly TraceEvent[]) {
  let at = 0
  for (const { ts, tdur = 0 } of parts.toSorted((one, other) => one.ts - other.ts)) {
    while ((tasks[at + 1]?.ts ?? Infinity) <= ts) at++
    const task = tasks[at]
    if (task?.tdur) task.tdur -= tdur
  }
}

/** A frame ends when it is drawn, and in any case after its time. */
function framesOf(tasks: readonly TraceEvent[]): number[] {
  const frames: number[] = []
  let start = -Infinity
  for (const { ts, tdur = 0, args } of tasks) {
    if (ts - start > frame) {
      frames.push(0)
      start = ts
    }
    frames.push((frames.pop() ?? 0) + tdur)
    if (args.src_func === draws) start = -Infinity
  }
  return frames
}
