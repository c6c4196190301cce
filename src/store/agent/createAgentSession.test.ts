/*
 * Runs whole sessions from `createAgentSession` for a user who is signed in and has chosen a
 * space, so that questions, history and answers pass through the real wiring. The order of the
 * setup matters, since a session reads its owner and checks team access from what sign-in and the
 * choice of a space leave behind.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { chooseFirstSpace, createTeam, selectSpace } from '@/common/team/teamSpaces'
import { getUserInfo } from '@/store/userStore'
import { replaceTeamToken } from '@/store/workspaceSession'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { createAgentSession } from './createAgentSession'

test('who closes the app after a question finds it in the history, and its answer as it comes', async () => {
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
  const before = createAgentSession({ kind: 'global' })
  await before.resume()
  await before.send('What can you do?')
  // Stands for closing the app: the second session shares no state with this one and has to find
  // the question through the history.
  before.pause()

  const session = createAgentSession({ kind: 'global' })
  onTestFinished(session.pause)
  const { state } = session
  await session.resume()
  await session.loadHistory()
  expect(state.conversations).toMatchObject([{ title: 'What can you do?' }])
  await session.selectConversation(state.conversations[0]?.id ?? '')
  const shown: string[] = []
  await vi.waitUntil(() => {
    // Each poll records the answer so far, from "" on. As all of them must be beginnings of the
    // final text, a piece that is repeated, missing or out of order fails the test.
    shown.push(state.answer)
    return state.messages.length === 2
  })
  const answer = state.messages[1]?.content ?? ''
  expect(answer).not.toBe('')
  expect(shown.filter((text) => !answer.startsWith(text))).toEqual([])
  expect(state).toMatchObject({ answer: '', connection: 'idle', error: { kind: '' } })
})

test('a first question goes on in the conversation whose answer was lost', async () => {
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
  const session = createAgentSession({ kind: 'global' })
  onTestFinished(session.pause)
  await session.resume()
  await session.loadHistory()
  const { state } = session
  const earlier = state.conversations.map(({ id }) => id)
  loseAnswer('POST', 'api/agent/conversations')
  // 39 letters and an emoji make 41 UTF-16 units, so a cut after 40 would split the emoji. The
  // expected title drops it whole.
  await session.send(`${'x'.repeat(39)}🎉`)
  await session.loadHistory()
  expect(state.conversations[0]?.title).toBe('x'.repeat(39))
  expect(state).toMatchObject({ draft: '', error: { kind: '' } })
  // Exactly one more than before: `findUnused` sees that the latest conversation has no messages
  // and takes it for the one whose answer was lost, instead of creating a second.
  expect(state.conversations.map(({ id }) => id)).toEqual([state.conversationId, ...earlier])
})

test("a team's chat goes on when its token ends, and ends with the space", async () => {
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
  const { id } = await createTeam('Chats', '')
  await selectSpace(id)
  const session = createAgentSession({ kind: 'global' })
  onTestFinished(session.pause)
  const { state } = session
  await session.resume()
  await session.send('What can you do?')
  replaceTeamToken('ended', '')
  session.pause()
  await session.resume()
  await vi.waitUntil(() => state.messages.length === 2)
  expect(state.error.kind).toBe('')

  // Read before the space changes, because the state is empty afterwards.
  const { conversationId } = state
  await selectSpace('')
  await session.resume()
  await session.loadHistory()
  expect(state).toMatchObject({ messages: [], conversationId: '' })
  expect(state.conversations.map((conversation) => conversation.id)).not.toContain(conversationId)
})
