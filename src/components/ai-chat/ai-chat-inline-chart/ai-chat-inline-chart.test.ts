/*
 * Checks that an inline chart which failed to load offers another try. An iframe can only appear
 * after "Retry" has led to a second call of load.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { selectAgentTexts } from '@/common/agent/agentTexts'
import { draw } from '@/testing/draw'
import AiChatInlineChart from './ai-chat-inline-chart.vue'

test('a chart that could not be loaded can be asked for once more', async () => {
  const load = vi.fn<() => Promise<string>>().mockResolvedValue('<p>Sales</p>')
  // Holds for the first call only; later ones get the page above.
  load.mockRejectedValueOnce(new Error('lost'))
  draw(AiChatInlineChart, {
    resource: { id: 'sales', kind: 'artifact', title: 'Sales', artifactType: 'chart' },
    messageId: 'answer',
    active: true,
    copy: selectAgentTexts('en-US'),
    load,
  })
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.poll(() => document.querySelector('iframe')).not.toBeNull()
})
