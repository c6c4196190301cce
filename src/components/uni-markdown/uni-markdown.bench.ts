import { bench, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { h, nextTick, render } from 'vue'
import UniMarkdown from './uni-markdown.vue'

/** A section of an answer as the AI service writes them. */
const section = `## 第三季度的结论

市场团队将在八月底之前完成**用户调研**，并把结果同步给研发与设计两个小组。[01:02](#agent-cite-c1)[2](#agent-cite-c2)

The team keeps *two* price plans and reviews them after the first month, see \`pricing.md\`.

- 发布日期定在九月十二日，灰度比例从 5% 开始
- **価格プラン**は二種類のままとし、初月の結果を見て見直します
  - Personal, 18 a month
  - Team, 45 a month and person

1. 王芳整理用户访谈
2. Ken updates the interface notes

| Owner | Task | Due |
|---|---|---|
| 王芳 | 整理用户访谈 | 8/20 |
| Ken | Interface notes | 8/22 |

`

const badge = 'display: inline-block; font-size: 10px; border: 1px solid #dfe0e6;'
const linkStyles = { '#agent-cite-c1': badge, '#agent-cite-c2': badge }

vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

/** Streams a text into a view and gives the time of each step, in ms. */
async function stream(text: string): Promise<number[]> {
  const host = document.createElement('div')
  host.style.cssText = 'position: fixed; inset: 0; overflow: auto; padding: 0 16px'
  document.body.append(host)
  const times: number[] = []
  for (let arrived = 0; times.length < text.length / 25; arrived += 60) {
    const start = performance.now()
    const props = { streamReveal: true, animateReveal: true, streaming: arrived < text.length }
    render(h(UniMarkdown, { ...props, linkStyles, markdownStr: text.slice(0, arrived) }), host)
    vi.advanceTimersByTime(100)
    await nextTick()
    const { scrollHeight } = host
    times.push(performance.now() - start)
    if (!scrollHeight) throw new Error('nothing is drawn')
  }
  render(null, host)
  host.remove()
  return times
}

const length = 50_000
const answer = section.repeat(length / section.length + 1).slice(0, length)

// A phone's processor is about a quarter as fast.
await cdp().send('Emulation.setCPUThrottlingRate', { rate: 4 })
const rounds = [await stream(answer), await stream(answer), await stream(answer)]
await cdp().send('Emulation.setCPUThrottlingRate', { rate: 1 })

/** Each at its best: what differs between rounds is the browser tidying up, or other programs. */
const steps =
  rounds[0]?.map((_, step) => Math.min(...rounds.map((times) => times[step] ?? 0))) ?? []

let clock = 0
let step = 0
bench(
  'a step of an answer of 50,000 characters; "max" should fit into a frame of 16.7 ms',
  () => void (clock += steps[step++] ?? 0),
  { now: () => clock, iterations: steps.length, time: 0, warmupIterations: 0, warmupTime: 0 },
)
