import { setTimeout as sleep } from 'node:timers/promises'
import type { Worker } from 'node:worker_threads'
import { inflateSync } from 'node:zlib'
import { expect, onTestFinished, test } from 'vitest'
import { wordText } from '../testing/wordText.ts'
import type { Block } from './block.ts'
import { inFonts } from './fonts.ts'
import { readText } from './inBackground.ts'
import { readMarkdown, writeMarkdown } from './markdown.ts'
import { writePlainText } from './plainText.ts'
import { writeSubtitles } from './subtitles.ts'
import { writeDocument } from './writeDocument.ts'

test.each([
  ['# a **b**\n\nc *d*', 'a b\n\nc d\n'],
  ['- a\n  - b\n- c\n\n3. d\n4. e', '• a\n  • b\n• c\n3. d\n4. e\n'],
  ['- [x] a\n- [ ] b **c**', '• ✓ a\n• ☐ b c\n'],
  ['| a | b |\n|---|---|\n| 1 | **2** |', 'a\tb\n1\t2\n'],
  ['> a `b`<br>[c](https://d.e)\n\n---\n\n5 * 3 * 2', 'a b\nc (https://d.e)\n\n5 * 3 * 2\n'],
  ['a <b>x</b> & c', 'a <b>x</b> & c\n'],
  ['```\n# a\n```', '# a\n'],
])('%j reads as %j, and as the same once written down again', (markdown, text) => {
  const blocks = readMarkdown(markdown)
  expect(writePlainText(blocks)).toBe(text)
  expect(writePlainText(readMarkdown(writeMarkdown(blocks)))).toBe(text)
})

test('Word counts each list as it is numbered', async () => {
  const text = '- a\n  1. b\n  2. c\n- d\n  1. e\n\nf\n\n5. g\n\nh\n\n6. i'
  const blocks = readMarkdown(text)
  const word = await writeDocument('word', { language: 'en-US', blocks })
  const lists = [...wordText(word).matchAll(/w:ilvl w:val="(\d)"\/><w:numId w:val="(\d+)"/g)]
  const [a, b, c, d, e, g, i] = lists.map(([, level, list]) => `${level} ${list}`)
  expect([d, c, i]).toEqual([a, b, g])
  expect(new Set([a, b, e, g]).size).toBe(4)
  const starts = [
    ...wordText(word, 'numbering').matchAll(/w:ilvl="0"[^>]*><w:start w:val="(\d+)"/g),
  ]
  expect(starts.map(([, start]) => start)).toEqual(expect.arrayContaining(['1', '1', '1', '5']))
})

test('what people typed is no markdown', () => {
  const words = [
    '1. a',
    '# b',
    '*c* _d_ [e](f) `g`',
    '- h',
    '<i>j</i> \\ k | l',
    '> m',
    '---',
    'n\n===',
  ]
  const blocks = words.map((text): Block => ({ kind: 'text', text }))
  expect(readMarkdown(writeMarkdown(blocks))).toEqual(blocks)
})

test('each sign has the letters of its language, in the first font that has it', () => {
  const fontsOf = (text: string, language: string) =>
    inFonts({ text }, language).map(({ font, text: part }) => `${font.split('-')[0]} ${part}`)
  expect(fontsOf('會議 OK', 'zh-TW')).toEqual(['tc 會議 OK'])
  expect(fontsOf('会议, 直す', 'zh-CN')).toEqual(['jp 会', 'sc 议', 'jp , 直す'])
  expect(fontsOf('회의 會議', 'en-US')).toEqual(['kr 회의 會議'])
  expect(fontsOf('It’s Čapek 🎉会', 'en-US')).toEqual(['latin It’s Čapek ', 'sc 会'])
  expect(fontsOf('✅ ☐ ไทย 👍🏽🇩🇪', 'zh-CN')).toEqual(['sc ✓ □ □□□ '])
})

test('a long PDF has no page with a mark alone, and a Word file no sign that breaks it', async () => {
  const kinds = ['point', 'text', 'label', 'heading'] as const
  for (const kind of kinds) {
    const blocks = Array.from({ length: 400 }, (): Block => ({ kind, text: '\u0007가나다 & <x>' }))
    const pdf = (await writeDocument('pdf', { language: 'ko', blocks })).toString('latin1')
    expect(Number(/\/Count (\d+)/.exec(pdf)?.[1])).toBeLessThan(kind === 'heading' ? 26 : 16)
    const word = await writeDocument('word', { language: 'ko', blocks })
    expect(wordText(word)).toContain('>가나다 &amp; &lt;x&gt;</w:t>')
  }
})

test('no heading stands alone at the foot of a page of a PDF, with a subheading below it either', async () => {
  for (let lines = 26; lines < 33; lines++) {
    const blocks = [
      ...Array.from({ length: lines }, (): Block => ({ kind: 'text', text: 'a' })),
      ...(['heading', 'subheading', 'subheading', 'text'] as const).map((kind): Block => ({
        kind,
        text: 'b',
      })),
    ]
    const pdf = await writeDocument('pdf', { language: 'en-US', blocks })
    const pages = contentsOf(pdf).filter((content) => content.includes(' Tf'))
    const lowest = pages.map((content) => content.match(/[\d.]+(?= Tf)/g)?.at(-1))
    expect(new Set(lowest)).toEqual(new Set(['10.5']))
  }
})

/** What a PDF draws, page by page, and its other compressed parts. */
function contentsOf(pdf: Buffer) {
  const parts = pdf.toString('latin1').matchAll(/FlateDecode\s*>>\s*stream\n([^]*?)\nendstream/g)
  return Array.from(parts, ([, part = '']) =>
    inflateSync(Buffer.from(part, 'latin1')).toString('latin1'),
  )
}

test('what somebody pasted without a blank for pages becomes a PDF, too', async () => {
  const blocks: Block[] = [{ kind: 'text', text: '_a'.repeat(20_000) }]
  const pdf = (await writeDocument('pdf', { language: 'en-US', blocks })).toString('latin1')
  expect(Number(/\/Count (\d+)/.exec(pdf)?.[1])).toBeGreaterThan(5)
})

test.each([
  ['blanks', ' '.repeat(200_000)],
  ['digits', '1'.repeat(200_000)],
])('a text full of %s holds the service up for nobody', (_, filling) => {
  const text = `a\n${filling}b`
  const start = performance.now()
  writeMarkdown([...readMarkdown(text), { kind: 'text', text }])
  writeSubtitles([{ begin: 0, end: 1, lines: [text] }])
  expect(performance.now() - start).toBeLessThan(3000)
})

test('others are answered while a text is read that takes seconds', async () => {
  const reading = readText('a{_'.repeat(6000)).then(() => 'read')
  expect(await Promise.race([reading, sleep(50, 'others')])).toBe('others')
  await reading
})

test('texts that are slow to read wait for each other, and all are read', async () => {
  let running = 0
  let most = 0
  const count = (worker: Worker) => {
    most = Math.max(most, ++running)
    worker.once('exit', () => running--)
  }
  process.on('worker', count)
  onTestFinished(() => void process.off('worker', count))
  const texts = Array.from({ length: 8 }, (_, index) => `${index} ${'a '.repeat(1500)}`)
  const read = await Promise.all(texts.map(readText))
  expect(read.map((blocks) => writePlainText(blocks).slice(0, 3))).toEqual(
    texts.map((text) => text.slice(0, 3)),
  )
  expect(most).toBeLessThan(5)
})

test('subtitles have their times, also after hours, and no empty line within', () => {
  const lines = ['a\n\nb', '']
  expect(writeSubtitles([{ begin: 3_723_004, end: 3_723_004, lines }])).toBe(
    '1\n01:02:03,004 --> 01:02:03,005\na\nb\n',
  )
})
