/*
 * Checks that the pieces of an answer join up to it again and that none begins inside a surrogate
 * pair.
 */
import { expect, test } from 'vitest'
import { beatsOf } from './agentProgress.ts'
import { newTask } from './agentTasks.ts'

// The long one has 700 times 9 code units, hence pieces of 32: a cut at 64 would split an emoji
// and moves to 65.
test.for(['👩‍🚀 ok '.repeat(700), '👍', ''])('an answer comes in whole letters', (answer) => {
  const task = newTask({ conversation: 'cnv_1', question: 'Who?', locale: 'en-US' })
  const work = { startedAt: task.startedAt, steps: [], answer, sources: [], questions: [] }
  const pieces = beatsOf({ ...task, work }).flatMap((beat) => ('text' in beat ? beat.text : []))
  expect(pieces.join('')).toBe(answer)
  expect(pieces.filter((piece) => /^[\uDC00-\uDFFF]/.test(piece))).toEqual([])
})
