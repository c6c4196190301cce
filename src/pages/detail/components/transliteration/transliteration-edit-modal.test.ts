/*
 * Mounts the sentence editor in a browser and checks where the focus is once a slow save ends
 * after the editor was cancelled. The test plays the store: the host passes it two refs, and
 * changing them later delivers the answer.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, ref } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { draw } from '@/testing/draw'
import { longTranscript } from '../../testing/transcriptTab'
import EditModal from './transliteration-edit-modal.vue'

test('a sentence that is saved late takes nobody’s keyboard away', async () => {
  setAppLocale('en-US')
  const [sentence] = longTranscript(1)
  if (!sentence) throw new Error('there is no sentence')
  const saving = ref(false)
  const sentences = ref([sentence])
  const editor = ref<InstanceType<typeof EditModal>>()
  const Host = () =>
    h(EditModal, {
      ref: editor,
      saving: saving.value,
      sentences: sentences.value,
      theme: resolveWorkspaceTheme('personal'),
      recordId: 'r1',
      translationLang: '',
      // Only raises the flag, so the save stays pending until the test lowers it.
      onSave: () => (saving.value = true),
    })
  draw(Host, {})
  editor.value?.open(sentence)
  const field = page.getByRole('textbox')
  await field.fill('Mine')
  // Faked after the field is filled, and timeouts only: the 8000 and 1000 ms below pass without
  // waiting, while animation frames stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await page.getByRole('button', { name: 'Save' }).click()
  await vi.advanceTimersByTimeAsync(8000)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await vi.advanceTimersByTimeAsync(1000)
  await expect.element(field).not.toBeInTheDocument()

  const other = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => other.remove())
  other.focus()
  sentences.value = [{ ...sentence, text: 'Mine' }]
  saving.value = false
  await nextTick()
  expect(document.activeElement).toBe(other)
})
