/**
 * Writes on their way to the service, by what they change: the word before the colon of their name,
 * such as "todo" in "todo:12". Whoever loads the same content meanwhile may get what was there before.
 */
const running = new Map<string, Set<Promise<unknown>>>()
const begun = new Map<string, number>()

export function noteWrite(name: string, write: Promise<unknown>) {
  const content = contentOf(name)
  const others = running.get(content) ?? new Set()
  running.set(content, others.add(write))
  begun.set(content, (begun.get(content) ?? 0) + 1)
  const forget = () => void others.delete(write)
  write.then(forget, forget)
}

/** To be called when a load begins, with all that it may show. */
export function watchWrites(...contents: string[]) {
  const count = () => contents.reduce((sum, content) => sum + (begun.get(content) ?? 0), 0)
  const underway = () => contents.flatMap((content) => [...(running.get(content) ?? [])])
  const known = count()
  const wereRunning = underway().length > 0
  return {
    /** Whether what was loaded may be older than what the screen shows. */
    overlapped: () => wereRunning || count() !== known,
    /** Resolves when none is on its way any more. */
    async ended() {
      while (underway().length) await Promise.allSettled(underway())
    },
  }
}

const contentOf = (name: string) => name.split(':', 1).join()
