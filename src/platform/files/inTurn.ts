const lastOf = new Map<string, Promise<unknown>>()

/** Runs tasks with the same key one after the other, in the order of the calls. */
export function inTurn<T>(key: string, task: () => Promise<T>): Promise<T> {
  const before = lastOf.get(key)
  const run = before ? before.then(task, task) : task()
  lastOf.set(key, run)
  const leave = () => {
    if (lastOf.get(key) === run) lastOf.delete(key)
  }
  run.then(leave, leave)
  return run
}
