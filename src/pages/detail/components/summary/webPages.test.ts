/*
 * Checks the two views that work through an embedded web page, from the content put in to the file
 * that comes out. Only the last step, offering the file to other apps, is replaced by a mock;
 * `sharedFile` takes the path from that mock and reads the written file back. Each export
 * therefore needs a cleared mock, or the file before it would be read again.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { h, nextTick, ref } from 'vue'
import { coerceObject, coerceString } from '@/common/json'
import { apiRequest } from '@/common/request'
import { shareExportedFile } from '@/hooks/shareExportedFile'
import { readFile } from '@/platform/files/files'
import { draw, drawDriven } from '@/testing/draw'
import { signIn } from '@/testing/signIn'
import DetailMindmap from './detail-mindmap.vue'
import DetailTemplate from './detail-template.vue'

vi.mock('@/hooks/shareExportedFile', () => ({ shareExportedFile: vi.fn<() => void>() }))
beforeEach(() => vi.mocked(shareExportedFile).mockClear())

/** The file that was offered to other apps. */
async function sharedFile() {
  // The export runs on after the call that starts it, so the mock has to be polled.
  await vi.waitFor(() => expect(shareExportedFile).toHaveBeenCalled())
  const path = vi.mocked(shareExportedFile).mock.lastCall?.[0] ?? ''
  return { name: path.replace(/^.*\//, ''), file: await readFile(path) }
}

/** No picture may hold the sign that ends the title. */
const treeOf = (...names: string[]) =>
  JSON.stringify({
    content: {
      id: 'a',
      name: '市场 <b>\u0007',
      children: names.map((name) => ({ id: name, name })),
    },
  })

test('the service draws the latest mind map, as a picture and as an XMind file', async () => {
  const view = ref<InstanceType<typeof DetailMindmap>>()
  const content = ref(treeOf('old'))
  const props = { ref: view, audioTitle: '1/2 会议' }
  draw(() => h(DetailMindmap, { ...props, content: content.value }), {})
  // The waiting sign must be seen first: a check for its absence alone could pass before anything
  // was drawn.
  await vi.waitFor(() => expect(document.querySelector('iframe ~ .waiting')).toBeTruthy())
  await vi.waitFor(() => expect(document.querySelector('iframe ~ .waiting')).toBeNull())
  // The old content may still wait for the page.
  content.value = treeOf('new')
  // The new tree reaches the view with the next render; a download before that would still ask for
  // the old one.
  await nextTick()

  view.value?.download('xmind')
  const { name, file } = await sharedFile()
  // The slash of the title `1/2 会议` would split the path, so it becomes an underscore.
  expect(name).toBe('1_2 会议_mindmap.xmind')
  const text = await file.text()
  expect(text).toMatch(/^PK/)
  // The control character is gone from the title, while `<b>` stays as plain text.
  expect(text).toContain('"title":"市场 <b>"')
  expect(text).toContain('"title":"new"')

  vi.mocked(shareExportedFile).mockClear()
  view.value?.download('png')
  const picture = await createImageBitmap((await sharedFile()).file)
  expect(picture.width).toBeGreaterThan(200)
})

test('a meeting template is shown from its Word file, and becomes a PDF', async () => {
  await signIn()
  const { data } = await apiRequest({ url: 'api/summary-templates?page=1', method: 'GET' })
  const [template] = coerceObject(data).list as unknown[]
  const content = coerceString(coerceObject(template).docx_url)
  const view = drawDriven(DetailTemplate, { content })

  // Asking is repeated together with the check, until a request is taken up and the notice
  // appears.
  await vi.waitFor(() => {
    view.triggerExportInWebview('pdf')
    expect(document.querySelector('[role=alert]')?.textContent).toBe('匯出中...')
  })
  const { name, file } = await sharedFile()
  expect(name).toBe('export_template_meeting_template.pdf')
  // `[^]` matches line breaks too, and the count has to begin with 1 to 9, so a PDF without pages
  // fails.
  expect(await file.text()).toMatch(/^%PDF-1.4[^]+\/Count [1-9][^]+%%EOF\n$/)

  view.triggerExportInWebview('png')
  expect(document.querySelector('[role=alert]')).toBeTruthy()
  // Cleaning up in the middle of an export has to take its notice away as well.
  view.cleanupWebview()
  await vi.waitFor(() => expect(document.querySelector('[role=alert]')).toBeNull())
})
