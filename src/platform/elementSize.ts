/** Runs at once and whenever one of the elements gets another size. The answer ends it. */
export function followSize(elements: readonly Element[], run: () => void): () => void {
  run()
  const observer = new ResizeObserver(run)
  for (const element of elements) observer.observe(element)
  return () => observer.disconnect()
}
