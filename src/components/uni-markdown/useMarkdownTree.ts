import { nextTick, onBeforeUnmount, shallowRef } from 'vue'
import { latestRun } from '@/common/latestRun'
import { isSameTree, type RichTextElement } from '@/platform/surfaces/richText'
import { markdownBlockGrouper, type MarkdownSegmentView } from './blockGrouper'
import type { MarkdownLook } from './markdownLook'
import { markdownParser } from './markdownParser'

/** Over all views, so that the state of one is never taken for that of another. */
let drawnTrees = 0

/** The text that a view shows, as segments. Calls back once another tree is on the screen. */
export function useMarkdownTree(look: () => MarkdownLook, onRendered: (state: string) => void) {
  const segments = shallowRef<readonly MarkdownSegmentView[]>([])
  const parse = markdownParser()
  const grouper = markdownBlockGrouper()
  const reports = latestRun()
  let shownText: string | undefined
  let tree: readonly RichTextElement[] = []

  async function commitTree(text: string, next: readonly RichTextElement[]) {
    shownText = text
    if (isSameTree(next, tree)) return
    tree = next
    segments.value = grouper.update(next)
    const isCurrent = reports.start()
    await nextTick()
    if (isCurrent() && tree.length) onRendered(`tree:${++drawnTrees}`)
  }

  onBeforeUnmount(reports.cancel)

  return {
    segments,
    shownText: () => shownText,
    show(text: string) {
      if (text !== shownText) void commitTree(text, parse(text, look()))
    },
    clear: () => void commitTree('', []),
    /** The next text counts as new, even when it is the same. */
    forgetText: () => (shownText = undefined),
    cancelReport: reports.cancel,
  }
}
