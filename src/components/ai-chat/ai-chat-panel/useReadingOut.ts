/*
 * Watches for the moment a chat stops being busy, then hands its last answer to the screen reader
 * as plain text, with the failure of the task ahead of it.
 */
import { watch } from 'vue'
import { withoutCitationMarkers } from '@/common/agent/agentCitations'
import { richTextPlainText } from '@/components/uni-markdown/inlineStyle'
import { parseMarkdown } from '@/components/uni-markdown/markdownParser'
import { tellScreenReader } from '@/platform/surfaces/screenReader'
import { failureText } from '../ai-chat-process/processTexts'
import type { ChatView } from '../chat'
import type { ChatContent } from './chatRows'

/** Has a screen reader read out an answer once it is whole: word by word, nobody could listen to it. */
export function useReadingOut(view: ChatView, content: () => ChatContent) {
  watch(
    () => [view.session.busy(), content().visit] as const,
    ([isBusy, visit], [wasBusy, lastVisit]) => {
      // Only a change from busy to idle within one visit counts, so that switching to an idle
      // conversation isn't taken for a finished answer.
      if (isBusy || !wasBusy || visit !== lastVisit || !view.active) return
      const { task } = view.session.state
      const message = content().rows.at(-1)?.message
      const answer = message?.role === 'assistant' ? withoutCitationMarkers(message.content) : ''
      const failure = task?.status === 'failed' ? failureText(task, view.copy) : ''
      const [{ children: blocks }] = parseMarkdown(answer)
      // Each block is flattened by itself, so that the join puts a line break between them.
      const parts = [failure, ...blocks.map((block) => richTextPlainText([block]))]
      tellScreenReader(parts.join('\n').trim())
    },
  )
}
