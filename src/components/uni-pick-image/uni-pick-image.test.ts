/*
 * Checks what the image picker hands to its owner and what it shows when the camera is refused.
 * Both tests go through `drawPicker`, which opens the sheet and clicks one of its buttons.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { openPermissions } from '@/platform/permissions'
import { draw } from '@/testing/draw'
import { holdFilePickers, pick } from '@/testing/filePicker'
import { userDecides } from '@/testing/userDecides'
import UniPickImage from './uni-pick-image.vue'

setAppLocale('en-US')
afterEach(() => vi.restoreAllMocks())

test('the picked pictures arrive, but no empty pick', async () => {
  const { onSuccess, openAt } = drawPicker()
  await openAt('Select from album')
  holdFilePickers()
  await openAt('Select from album')
  // The SVG is handed on under a name that ends in `a.png`. The expected calls hold one entry, so
  // the first opening, for which no file was given, must have reported nothing.
  await pick([new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], 'a.svg')])
  await vi.waitFor(() => expect(onSuccess).toHaveBeenCalled())
  expect(onSuccess.mock.calls).toEqual([[[expect.stringMatching(/a\.png$/)]]])
})

test('a forbidden camera is explained', async () => {
  const refusal = new DOMException('Permission denied', 'NotAllowedError')
  // The refusal is played both by the rejected camera call and by the denied permission;
  // `afterEach` takes the spy off again.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(refusal)
  await userDecides('camera', 'denied')
  await openPermissions()
  await drawPicker().openAt('Take photo')
  await expect.element(page.getByRole('heading', { name: 'Camera access' })).toBeVisible()
})

function drawPicker() {
  const onSuccess = vi.fn<(paths: string[]) => void>()
  const picker = ref<InstanceType<typeof UniPickImage>>()
  draw(
    defineComponent(() => () => h(UniPickImage, { ref: picker, onSuccess })),
    {},
  )
  const openAt = async (button: string) => {
    // The opening is not awaited; the click itself waits for the button to appear.
    void picker.value?.open()
    // The sheet of the last pick may still fade away.
    await page.getByRole('button', { name: button }).last().click()
  }
  return { onSuccess, openAt }
}
