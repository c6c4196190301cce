import { textIn, type Text } from '../../src/texts.ts'
import type { Block } from '../documents/block.ts'
import { readText, readTexts } from '../documents/inBackground.ts'
import { objectList, readJsonObject, texts } from '../json.ts'
import type { World } from '../world.ts'
import { cardContent, cardsOf, findCard, notesOf, type Card } from './cards.ts'
import { chaptersOf } from './chapters.ts'
import type { ExportedOutput } from './exportContent.ts'
import type { AudioRecord } from './records.ts'
import { speakerNamer } from './speakers.ts'
import { templateOf } from './templateDocuments.ts'
import { todosOf } from './todos.ts'
import { transcriptOf } from './transcripts.ts'

/** Some of what was written about a recording, each under its own heading; empty when there is nothing. */
export async function outputBlocks(
  world: World,
  record: AudioRecord,
  outputs: ExportedOutput[],
): Promise<Block[]> {
  const sections = await Promise.all(outputs.map((output) => sectionOf(world, record, output)))
  return sections.flatMap(({ heading, blocks }): Block[] =>
    blocks.length > 0 ? [{ kind: 'heading', text: heading }, ...blocks] : [],
  )
}

interface Section {
  heading: string
  blocks: Block[]
}

async function sectionOf(
  world: World,
  record: AudioRecord,
  output: ExportedOutput,
): Promise<Section> {
  if (output.type === 'card') return cardSection(world, record, output.card)
  const heading = textIn(record.language, headings[output.type])
  return { heading, blocks: await readers[output.type](world, record) }
}

async function cardSection(world: World, record: AudioRecord, id: string): Promise<Section> {
  const card = findCard(world, record, id)
  const heading = card?.title || textIn(record.language, headings.card)
  const template = card && (await templateOf(world, record, card))
  if (template) return { heading, blocks: template.flatMap(oneStepDown) }
  return { heading, blocks: card?.kind === 'user' ? await readText(card.content ?? '') : [] }
}

/** The title of a document inside another one is told by the heading above it. */
function oneStepDown(block: Block): Block[] {
  if (block.kind === 'title') return []
  if (block.kind === 'heading') return [{ ...block, kind: 'subheading' }]
  if (block.kind !== 'subheading') return [block]
  return [{ ...block, kind: 'text', pieces: [{ text: block.text, isBold: true }] }]
}

type Reader = (world: World, record: AudioRecord) => Promise<Block[]>

const readers: Record<Exclude<ExportedOutput['type'], 'card'>, Reader> = {
  async summary(world, record) {
    return readText(await contentOf(world, record, 'summary'))
  },
  async overview(world, record) {
    return readText(await notesOf(world, record))
  },
  async chapter(world, record) {
    return chaptersOf(record, await transcriptOf(world, record)).flatMap(
      ({ title, summary }): Block[] => [
        { kind: 'subheading', text: title },
        { kind: 'text', text: summary },
      ],
    )
  },
  async speaker(world, record) {
    const { summary, content } = readSpeakerSummary(
      await contentOf(world, record, 'speaker_summary'),
    )
    const nameOf = speakerNamer(world, record)
    const parts = [...summary, ...content].map((part) => ({ ...part, name: nameOf(part.speaker) }))
    const blocks = await readTexts(parts.map(({ content: text }) => text))
    const byName = new Map<string, Block[]>()
    for (const [index, { name }] of parts.entries()) {
      const said = byName.get(name) ?? [{ kind: 'subheading', text: name }]
      byName.set(name, said)
      for (const block of blocks[index] ?? []) said.push(block)
    }
    return [...byName.values()].flat()
  },
  async todo(world, record) {
    const until = (deadline: string) => textIn(record.language, due, { deadline })
    return todosOf(world, record)
      .filter(({ proposal }) => !proposal)
      .flatMap(({ title, content, deadline, status }): Block[] => {
        const mark = status === 'done' ? '✓ ' : ''
        const more = [content, deadline && until(deadline.slice(0, 16))].filter(Boolean)
        return [{ kind: 'point', text: [mark + title, ...more].join('\n') }]
      })
  },
}

async function contentOf(world: World, record: AudioRecord, kind: Card['kind']) {
  const card = cardsOf(world, record).find((one) => one.kind === kind)
  return card ? cardContent(world, record, card) : ''
}

/** People may have changed it: whatever isn't in its form is no text for a reader. */
function readSpeakerSummary(text: string) {
  const json = readJsonObject(text) ?? {}
  const partsIn = (name: string) =>
    objectList(json, name).map((part) => ({
      speaker: Number(part.speaker) || 0,
      content: texts(part, 'content').content,
    }))
  return { summary: partsIn('summary'), content: partsIn('content') }
}

const due: Text = ['截止：{deadline}', '截止：{deadline}', 'Due {deadline}', '期限：{deadline}']

/** In the words of the sheet where they are chosen. */
const headings: Record<ExportedOutput['type'], Text> = {
  summary: ['会议纪要', '會議記錄', 'Meeting summary', '議事録'],
  todo: ['待办', '待辦', 'To-do items', 'タスク'],
  chapter: ['章节', '章節', 'Chapters', 'チャプター'],
  speaker: ['发言总结', '發言總結', 'Speaker summary', '発言者別の要約'],
  overview: ['概览', '概覽', 'Overview', '概要'],
  card: ['会议模板', '會議範本', 'Meeting template', '会議テンプレート'],
}
