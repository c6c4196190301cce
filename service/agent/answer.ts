import { textIn, type TextValues } from '../../src/texts.ts'
import type { AgentConversation } from '../data/agentConversations.ts'
import type { AgentTask, Source, Step, Work } from '../data/agentTasks.ts'
import type { World } from '../world.ts'
import { answerTexts } from './answerTexts.ts'
import { exactForm } from './models.ts'
import { nextQuestions } from './nextQuestions.ts'
import { chapter, toDo, websitePassages, type Passage } from './passages.ts'
import { passagesAt, placeOf } from './place.ts'
import { wantedIn } from './question.ts'
import { bestOf, search, type Hit } from './search.ts'

export type Answer = Omit<Work, 'startedAt'>

/** Looks for the words of a question and repeats what has them. It understands neither. */
export async function answerTo(
  world: World,
  conversation: AgentConversation,
  task: AgentTask,
): Promise<Answer> {
  const { locale, isDeep, searchesWeb, model } = task
  const say = (name: keyof typeof answerTexts, values?: TextValues) =>
    textIn(locale, answerTexts[name], values)
  const listed = (some: Iterable<string>) => [...some].join(say('comma'))

  const { words, names } = wantedIn(task)
  const wanted = new Set([...words, ...names])
  const place = placeOf(world, conversation, task)
  const isExact = model === exactForm
  const result = await search(passagesAt(world, place, locale), wanted, isExact)
  const hits = bestOf(result, isDeep ? 12 : 5)
  const pages =
    searchesWeb && words.size > 0
      ? await search(websitePassages(world, locale), words, isExact)
      : undefined
  const isOnTopic = (hit: Hit) => hit.words.length * 2 > words.size
  const webHits = pages ? bestOf(pages, isDeep ? 4 : 2).filter(isOnTopic) : []

  const sources = [...hits, ...webHits].map(({ passage }) => passage.source)
  const files = task.resources.filter(({ kind }) => kind !== 'audio').map(({ title }) => title)
  const parts = [
    hits.length > 0 && [introduction(), pointsOf(hits, sources, place.records.length > 1)],
    webHits.length > 0 && [say('onWebsite'), pointsOf(webHits, sources, true)],
    sources.length === 0 && [emptyAnswer()],
    files.length > 0 && [say('cantRead', { names: plain(listed(files)) })],
  ]

  function introduction() {
    const isAll = (name: Passage['name']) => hits.every(({ passage }) => passage.name === name)
    if (words.size === 0 && isAll(chapter)) return say('chapters')
    return words.size === 0 && isAll(toDo) ? say('todos') : say('found')
  }

  function emptyAnswer() {
    if (result.looked === 0) {
      if (place.session) return say('nothingSaid')
      return place.records.length > 0 ? say('notReady') : say('noRecords')
    }
    if (words.size > 0) return say('nothingFound', { words: plain(listed(words)) })
    return names.includes(toDo) ? say('noTodos') : say('noWords')
  }

  const read = [...new Set(hits.map(({ passage }) => passage.source.title))].filter(Boolean)
  const steps: (Step | false)[] = [
    words.size > 0 && {
      kind: 'observation',
      purpose: say('looksFor', { words: plain(listed(words)) }),
      lasts: 600,
    },
    {
      purpose: '',
      lasts: 900,
      calls: [
        {
          name: 'api_search',
          purpose: listed(words),
          arguments: {
            words: [...words],
            recordings: place.records.map(({ id }) => id).slice(0, 20),
          },
          result: { hits: result.found, passages: result.looked },
        },
      ],
    },
    pages !== undefined && {
      purpose: '',
      lasts: 700,
      calls: [
        {
          name: 'web_search',
          purpose: listed(words),
          arguments: { words: [...words] },
          result: { hits: webHits.length },
        },
      ],
    },
    read.length > 0 && {
      purpose: '',
      lasts: 600,
      calls: read.map((title) => ({
        name: 'read',
        purpose: title,
        arguments: { title },
        result: textOf(hits.filter(({ passage }) => passage.source.title === title)),
      })),
    },
  ]
  return {
    steps: steps.filter((step) => step !== false),
    answer: parts
      .filter((part) => part !== false)
      .flat()
      .join('\n\n'),
    sources,
    questions: await nextQuestions(world, place, sources, locale),
  }
}

/** Under the name of each recording or page, when there are several. */
function pointsOf(hits: Hit[], sources: Source[], hasTitles: boolean) {
  return hits
    .map(({ passage: { text, source } }, index) => {
      const isNew = source.title !== hits[index - 1]?.passage.source.title
      const title = hasTitles && isNew && source.title ? `\n**${plain(source.title)}**\n\n` : ''
      return `${title}- ${plain(text)} [c${sources.indexOf(source) + 1}]`
    })
    .join('\n')
    .trim()
}

function textOf(hits: Hit[]) {
  return hits.map(({ passage }) => passage.text).join('\n')
}

/** What people said and wrote is no markdown, and names no source: its signs become wide ones. */
function plain(text: string) {
  const wide = (sign: string) => String.fromCharCode(sign.charCodeAt(0) + 0xfee0)
  return text.replace(/\s+/g, ' ').replace(/[*`~[\]<]/g, wide)
}
