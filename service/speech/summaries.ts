import { textIn, type Locale, type Text } from '../../src/texts.ts'
import { conversationNamed, type KnownSentence } from './conversations.ts'
import type { Sentence } from './transcript.ts'

/** What was talked about, each topic once. */
export function topicsIn(sentences: Pick<Sentence, 'known'>[], locale: Locale) {
  const topics = new Set(sentences.flatMap(({ known }) => known?.chapter ?? []))
  return [...topics].map(({ title, summary }) => ({
    title: textIn(locale, title),
    summary: textIn(locale, summary),
  }))
}

/** Tells for each speaker what they talked about and what they said of it, as JSON. */
export function speakerSummary(sentences: Sentence[], locale: Locale) {
  const speakers = [...new Set(sentences.map(({ speaker }) => speaker))].toSorted((a, b) => a - b)
  const parts = speakers.map((speaker) => {
    const said = sentences.filter((sentence) => sentence.speaker === speaker)
    const topics = [...new Set(said.flatMap(({ known }) => known?.chapter ?? []))]
    return {
      speaker,
      about: topics.map(({ title }) => textIn(locale, title)),
      said: topics.flatMap((topic) => longestOn(topic, said) ?? []),
    }
  })
  const told = parts.filter(({ about }) => about.length > 0)
  if (told.length === 0) return ''
  return JSON.stringify({
    summary: told.map(({ speaker, about }) => ({
      speaker,
      content: textIn(locale, talkedAbout, { topics: about.join(textIn(locale, comma)) }),
    })),
    content: told.map(({ speaker, said }) => ({
      speaker,
      // Who corrects a sentence may give it several lines.
      content: said.map((text) => `- ${text.replace(/\s+/g, ' ')}`).join('\n'),
    })),
  })
}

const comma: Text = ['、', '、', ', ', '、']
const talkedAbout: Text = [
  '主要谈到：{topics}。',
  '主要談到：{topics}。',
  'Talked mostly about: {topics}.',
  '主な話題：{topics}。',
]

/** What somebody said at greatest length tells best what they meant. */
function longestOn(topic: KnownSentence['chapter'], said: Sentence[]) {
  return said
    .filter(({ known }) => known?.chapter === topic)
    .toSorted((one, other) => other.text.length - one.text.length)[0]?.text
}

/** Ids are texts, each once in the tree. */
interface MindMapNode {
  id: string
  name: string
  children: MindMapNode[]
}

type Branch = readonly [name: string, branches: Branch[]]

/** Draws what was said as a tree, as JSON; "" when nobody said anything known. */
export function mindMap(title: string, sentences: Sentence[], locale: Locale) {
  const heard = new Set(sentences.flatMap(({ known }) => known?.chapter ?? []))
  const names = new Set(sentences.flatMap(({ known }) => known?.conversation ?? []))
  const read = (text: Text): Branch => [textIn(locale, text), []]
  const talks = [...names].flatMap((name): Branch[] => {
    const talk = conversationNamed(name)
    if (!talk) return []
    const chapters = talk.chapters.filter((chapter) => heard.has(chapter))
    const isWhole = chapters.length === talk.chapters.length
    return [
      [
        textIn(locale, talk.title),
        [
          ...chapters.map((chapter): Branch => {
            const summary = sentencesIn(textIn(locale, chapter.summary), locale)
            return [textIn(locale, chapter.title), summary.map((text): Branch => [text, []])]
          }),
          ...(isWhole
            ? [
                [textIn(locale, keyPoints), talk.topics.map(read)] as const,
                [textIn(locale, toDo), talk.todos.map(read)] as const,
              ]
            : []),
        ],
      ],
    ]
  })
  const [only] = talks
  if (!only) return ''
  const branches = talks.length === 1 ? only[1] : talks
  return JSON.stringify(nodeOf([title || only[0], branches], 'node-0'))
}

function nodeOf([name, branches]: Branch, id: string): MindMapNode {
  const children = branches.map((branch, index) => nodeOf(branch, `${id}-${index}`))
  return { id, name, children }
}

function sentencesIn(text: string, locale: Locale) {
  const parts = new Intl.Segmenter(locale, { granularity: 'sentence' }).segment(text)
  return [...parts].map(({ segment }) => segment.trim().replace(/[.。]$/, '')).filter(Boolean)
}

const keyPoints: Text = ['要点', '重點', 'Key points', '要点']
const toDo: Text = ['待办', '待辦', 'To do', 'タスク']
