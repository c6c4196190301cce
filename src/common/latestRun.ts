/** Tells a late answer from a current one: every start makes the runs before it stale. */
export function latestRun(identity: () => unknown = () => undefined) {
  let latest = 0
  return {
    start() {
      const run = ++latest
      const owner = identity()
      return () => run === latest && owner === identity()
    },
    cancel() {
      latest++
    },
  }
}
