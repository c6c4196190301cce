/*
 * Checks with one made-up conversation which files listArtifacts keeps, and in which order.
 */
import { expect, test } from 'vitest'
import type { AgentMessage, AgentResource } from '@/common/agent/agentRecords'
import { listArtifacts } from './artifactEntries'

const file = (id: string, more: Partial<AgentResource> = {}): AgentResource => {
  return { id, title: id, kind: 'document', ...more }
}

function message(id: string, role: 'user' | 'assistant', resources: AgentResource[]) {
  return { id, role, resources } as AgentMessage
}

test('files are listed once, and charts not at all, wherever it is told that they are some', () => {
  // Only this copy of votes says that it is a chart. The one in artifactItems looks like a plain
  // file and has to go as well.
  const answer = [file('notes'), file('plan'), file('votes', { artifactType: 'chart' })]
  const listed = listArtifacts({
    artifactItems: [file('notes'), file('votes')],
    messages: [
      message('question', 'user', [file('attached')]),
      message('answer', 'assistant', [...answer, file('recording', { kind: 'audio' })]),
    ],
  })
  // The conversation's own entry of notes wins, with an empty messageId. The recording and the
  // user's attachment are left out.
  expect(listed.map(({ messageId, resource }) => [messageId, resource.id])).toEqual([
    ['', 'notes'],
    ['answer', 'plan'],
  ])
})
