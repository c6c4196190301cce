import { html, raw } from 'hono/html'
import { textIn, type Locale, type Text } from '../../../src/texts.ts'

/** How much somebody said. */
export interface Share {
  name: string
  seconds: number
  sentences: number
}

/** A chart that draws itself, as wide as it is shown. Tapping its heading changes what it counts. */
export async function speakerChart(title: string, shares: Share[], locale: Locale) {
  const labels = measures.map((measure) => textIn(locale, measure))
  const data = JSON.stringify({ shares, labels, unit: textIn(locale, secondsUnit) })
  return String(
    await html`<!doctype html>
      <html lang="${locale}">
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${title}</title>
        <style>
          ${raw(style)}
        </style>
        <body>
          <h1>${title}</h1>
          <nav></nav>
          <dl></dl>
          <script>
            ${raw(`const { shares, labels, unit } = ${data.replace(/</g, '\\u003c')}\n${script}`)}
          </script>
        </body>
      </html>`,
  )
}

const measures: Text[] = [
  ['发言时长', '發言時長', 'Speaking time', '発言時間'],
  ['句数', '句數', 'Sentences', '発言数'],
]

const secondsUnit: Text = [' 秒', ' 秒', ' s', ' 秒']

const style = `
  body { margin: 0; padding: 16px; color: #22282f; font: 14px/1.5 system-ui, sans-serif; }
  h1 { margin: 0 0 12px; font-size: 16px; overflow-wrap: anywhere; }
  nav { display: flex; gap: 8px; margin-bottom: 16px; }
  button { padding: 5px 14px; border: 0; border-radius: 16px; background: #f2f4f8; color: inherit; font: inherit; font-size: 13px; }
  button[aria-pressed='true'] { background: #2f5bd7; color: #fff; }
  dl { display: grid; grid-template-columns: minmax(48px, max-content) 1fr max-content; gap: 12px 10px; align-items: center; margin: 0; }
  dt { max-width: 110px; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
  dd { margin: 0; font-variant-numeric: tabular-nums; }
  i { display: block; width: 0; height: 18px; border-radius: 4px; transition: width 0.5s; }
`

const script = `
  const colours = ['#2f5bd7', '#13a8a8', '#f08c2e', '#8a5cd6', '#d6456b', '#5b9a2f']
  const keys = ['seconds', 'sentences']
  const bars = shares.map(({ name }, index) => {
    const [term, bar, value] = ['dt', 'dd', 'dd'].map((tag) => document.createElement(tag))
    term.textContent = name
    const line = bar.appendChild(document.createElement('i'))
    line.style.background = colours[index % colours.length]
    document.querySelector('dl').append(term, bar, value)
    return { line, value }
  })
  const buttons = labels.map((label, index) => {
    const button = document.createElement('button')
    button.textContent = label
    button.onclick = () => show(index)
    document.querySelector('nav').append(button)
    return button
  })
  function show(measure) {
    const values = shares.map((share) => share[keys[measure]])
    const most = Math.max(1, ...values)
    buttons.forEach((button, index) => button.setAttribute('aria-pressed', index === measure))
    bars.forEach(({ line, value }, index) => {
      line.style.width = (values[index] / most) * 100 + '%'
      value.textContent = values[index] + (measure === 0 ? unit : '')
    })
  }
  requestAnimationFrame(() => show(0))
`
