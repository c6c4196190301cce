/*
 * Runs the chat's input in a real browser, from recording and picking files to the draft, the
 * attachments and the notices. openInput draws a small component around useAgentInput with a
 * session of its own, and the tests then read the session's state and the spies. The user is
 * signed in once for all of them, because canStart turns away anyone who isn't.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { selectAgentTexts } from '@/common/agent/agentTexts'
import { setAppLocale } from '@/common/i18n'
import { chooseFirstSpace } from '@/common/team/teamSpaces'
import { showAppToast } from '@/common/toast'
import { filesIn, userDataDir, writeFile } from '@/platform/files/files'
import { prepare, startRecording } from '@/platform/plugins/ts-recorder'
import { sleep } from '@/platform/sleep'
import { draw } from '@/testing/draw'
import { holdFilePickers, pick } from '@/testing/filePicker'
import { signIn } from '@/testing/signIn'
import { getUserInfo } from '../userStore'
import { createAgentSession } from './createAgentSession'
import { useAgentInput, type AgentInput } from './useAgentInput'
import { dropLeftVoiceQuestions } from './voiceFiles'

// With spy, the real functions still run while their calls are noted, so a test can replace a
// single answer.
vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/plugins/ts-recorder', { spy: true })

const copy = selectAgentTexts('en-US')
const voiceFolder = `${userDataDir}/chat-voice`

beforeAll(async () => {
  setAppLocale('en-US')
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
})

/**
 * useAgentInput sets up watchers and an unmount hook, so it has to be called within a component's
 * setup. The result is carried out through a variable, and the check after draw makes sure that
 * setup has run.
 */
function openInput() {
  const session = createAgentSession({ kind: 'global' })
  const notify = vi.fn<(text: string) => void>()
  const submit = vi.fn<(text: string) => void>()
  let input: AgentInput | undefined
  draw(
    {
      setup() {
        input = useAgentInput({
          session: () => session,
          active: () => true,
          copy: () => copy,
          login() {},
          notify,
          denied() {},
          chooseAudio() {},
          submit,
        })
        return () => h('button', { onClick: () => input?.pick('file') }, 'Attach')
      },
    },
    {},
  )
  if (!input) throw new Error('nothing was drawn')
  return { session, input, notify, submit }
}

test('a spoken question becomes text behind what was typed, and leaves no file', async () => {
  const { session, input, submit } = openInput()
  session.state.draft = 'First of all:'
  await input.startVoice()
  await expect.poll(() => input.voice.stage).toBe('recording')
  // The bars start at zero and are cleared when recording ends, so one above zero shows that sound
  // is coming in. Asking each 30 ms is quicker than the 60 ms between two bars.
  await expect.poll(() => Math.max(...input.levels), { interval: 30 }).toBeGreaterThan(0)
  await sleep(500)
  input.stopVoice()
  await expect.poll(() => submit.mock.calls).toHaveLength(1)
  // The draft ends in a colon, not in white space, so a line break is put before the spoken words.
  expect(submit.mock.calls[0]?.[0]).toMatch(/^First of all:\n\w/)
  // The recording is dropped before submit is called, so this and the next check need no polling.
  expect(input.voice.stage).toBe('idle')
  expect(filesIn(voiceFolder)).toEqual([])
})

test('a browser that can’t encode speech says so before it asks for the microphone', async () => {
  // Calls from an earlier test would otherwise count in the check below.
  vi.mocked(startRecording).mockClear()
  vi.mocked(prepare).mockResolvedValueOnce(false)
  const { input, notify } = openInput()
  await input.startVoice()
  // Comparing the whole list of calls also shows that the notice came just once.
  expect(notify.mock.calls).toEqual([[copy.voiceUnavailable]])
  expect(vi.mocked(startRecording)).not.toHaveBeenCalled()
  expect(input.busy.value).toBe(false)
})

test('what a crash left of a voice question is gone after the next start', async () => {
  // The name differs from those that newVoicePath makes: the folder goes as a whole, whatever is
  // in it.
  await writeFile(`${voiceFolder}/1.m4a`, 'sound')
  dropLeftVoiceQuestions()
  expect(filesIn(voiceFolder)).toEqual([])
})

test('files go along up to the third; others, empty ones and broken pictures are refused', async () => {
  holdFilePickers()
  const { session, input, notify } = openInput()
  // The name decides the content: "empty…" has no bytes, and photo.jpg holds plain text, so it
  // can't be read as a picture.
  const file = (name: string) => new File(name.startsWith('empty') ? [] : ['content'], name)
  const picked = async (...names: string[]) => {
    // Browsers open a file picker only for a tap.
    await page.getByRole('button', { name: 'Attach' }).click()
    await pick(names.map(file))
    await expect.poll(() => input.busy.value).toBe(false)
  }
  const attached = () => session.state.resources.map(({ title }) => title)

  // The text file is refused, while an extension in capitals is accepted. Two of three places are
  // now taken.
  await picked('notes.txt', 'REPORT.PDF', 'table.xlsx')
  expect(attached()).toEqual(['REPORT.PDF', 'table.xlsx'])
  expect(notify.mock.calls).toEqual([[copy.uploadUnsupported]])
  // Neither is attached, and a single toast names both, so notify gets no call here.
  await picked('photo.jpg', 'empty.pdf')
  expect(attached()).toEqual(['REPORT.PDF', 'table.xlsx'])
  expect(vi.mocked(showAppToast).mock.lastCall?.[0].title).toBe(
    'Couldn’t read photo.jpg, empty.pdf',
  )
  // One place is left: the first file takes it and the second meets the limit.
  await picked('one.pdf', 'two.pdf')
  expect(attached()).toEqual(['REPORT.PDF', 'table.xlsx', 'one.pdf'])
  expect(notify).toHaveBeenLastCalledWith(copy.uploadLimit)
  // With three attached, picking ends at once with a notice. It is the third, after the
  // unsupported file and the limit just met.
  await input.pick('file')
  expect(notify).toHaveBeenCalledTimes(3)
  expect(input.busy.value).toBe(false)
})
