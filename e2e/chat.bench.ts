import { afterAll } from 'vitest'
import { startApp } from './app.ts'
import { workPerFrame } from './frameWork.ts'
import { talkAtLength } from './longAnswer.ts'
import { printFigure } from './printFigure.ts'
import { signInByEmail } from './signIn.ts'

const app = await startApp({ startsAgain: true, serviceWorkers: 'block' })
afterAll(() => app.stop())
const start = await app.openPage()
await start.getByRole('button', { name: 'Login' }).first().click()
await signInByEmail(app, start, 'ada@example.com')
// The questionnaire for new users takes the place of the home page.
await start.locator('.home').waitFor({ state: 'detached' })
await start.close()

const page = await app.openPage()
await page.getByRole('button', { name: 'ada’s space Switch space' }).waitFor()
await page.getByRole('button', { name: 'AI Assistant' }).tap()

const wholeAnswer = page.getByRole('button', { name: 'Regenerate' }).last()

async function ask(question: string) {
  await page.getByRole('textbox').focus()
  await page.getByRole('textbox').fill(question)
  await page.getByRole('button', { name: 'Send', exact: true }).tap()
}

/** In px: how far the newest words were from where they belong, frame by frame. */
const watchEnd = `globalThis.distances = []
void (function look() {
  const view = document.querySelector('.ai-chat-messages .scroller')
  if (view) distances.push(view.scrollHeight - view.clientHeight - view.scrollTop)
  requestAnimationFrame(look)
})()`

/** A locator would look through the whole page in each frame. */
const isWhole = `(() => {
  const answer = [...document.querySelectorAll('.answer')].at(-1)
  return answer?.textContent.includes('At length') && answer.matches(':has(.answer-actions)')
})()`

async function readLongAnswer(earlierMessages: number) {
  const end = await talkAtLength(app.phone, earlierMessages)
  if (earlierMessages) {
    await page.getByRole('button', { name: 'Chat history' }).tap()
    await page.locator('.popup-layer').getByText('Market', { exact: true }).tap()
    await wholeAnswer.waitFor()
    await page.waitForTimeout(2000)
  } else {
    await page.getByRole('button', { name: 'New chat' }).tap()
  }
  // The tap itself takes a frame of its own: it draws the question and sends it.
  await ask('What about the market?')
  const read = async () => {
    await page.evaluate(watchEnd)
    while (!(await page.evaluate(isWhole))) await page.waitForTimeout(1000)
  }
  const work = await workPerFrame(page, read, { paints: false })
  const distances = await page.evaluate<number[]>('distances')
  await app.phone.unrouteAll({ behavior: 'ignoreErrors' })
  end()
  return { work, distances }
}

// What runs for the first time is slower.
await ask('What can you do?')
await wholeAnswer.waitFor()
const alone = await readLongAnswer(0)
const below = await readLongAnswer(1000)
await page.close()

const answer = 'while an answer of 20,000 characters with 40 steps comes in'
const aFrame = `script and layout take this long for a frame, of 16.7 ms, ${answer}`
const away = `the newest words are so many px from the end of the list ${answer}`
const figures: [string, number[]][] = [
  [aFrame, alone.work],
  [`${aFrame} below 1,000 messages`, below.work],
  [away, alone.distances],
  [`${away} below 1,000 messages`, below.distances],
]

for (const [name, steps] of figures) printFigure(name, steps)
