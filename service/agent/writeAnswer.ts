/*
 * Puts an answer together from optional parts: hits in recordings, a count of further ones, hits
 * on the website, a sentence when there are no hits, and the files that can't be read. The numbers
 * of the marks run on through both groups of hits. Quoted text, titles and names pass through
 * `plain` before they enter the Markdown.
 */
import { textIn, type Locale, type Text } from '../../src/texts.ts'
import type { AgentTask } from '../data/agentTasks.ts'
import type { Outcome } from './answer.ts'
import { answerTexts } from './answerTexts.ts'
import { chapter, toDo, type Passage } from './passages.ts'
import type { Hit } from './search.ts'

/** Markdown: what was found, with the numbers of its sources, and what couldn't be looked at. */
export function writeAnswer(outcome: Outcome, { locale, resources }: AgentTask): string {
  const { hits, more, webHits = [], place } = outcome
  const files = resources.filter(({ kind }) => kind !== 'audio').map(({ title }) => title)
  // A part that doesn't apply is `false` and drops out below. With three hits in recordings, those
  // on the website start at `[c4]`.
  const parts = [
    hits.length > 0 && [
      textIn(locale, introduction(outcome)),
      pointsOf(hits, 1, place.records.length > 1),
    ],
    more > 0 && [textIn(locale, answerTexts.more, { count: more })],
    webHits.length > 0 && [
      textIn(locale, answerTexts.onWebsite),
      pointsOf(webHits, hits.length + 1, true),
    ],
    hits.length + webHits.length === 0 && [nothingIn(outcome, locale)],
    files.length > 0 && [
      textIn(locale, answerTexts.cantRead, { names: plain(listed(files, locale)) }),
    ],
  ]
  return parts
    .filter((part) => part !== false)
    .flat()
    .join('\n\n')
}

function introduction({ hits, words }: Outcome): Text {
  // `every` also holds for an empty list, but `writeAnswer` calls this only when there are hits.
  const isAll = (name: Passage['name']) => hits.every(({ passage }) => passage.name === name)
  if (words.size === 0 && isAll(chapter)) return answerTexts.chapters
  return words.size === 0 && isAll(toDo) ? answerTexts.todos : answerTexts.found
}

function nothingIn({ words, names, place, findings }: Outcome, locale: Locale) {
  // Comes first: when nothing was looked at, it would mislead to say that the words weren't found.
  if (findings.looked === 0) {
    if (place.session) return textIn(locale, answerTexts.nothingSaid)
    return textIn(locale, place.records.length ? answerTexts.notReady : answerTexts.noRecords)
  }
  if (words.size > 0) {
    return textIn(locale, answerTexts.nothingFound, { words: plain(listed(words, locale)) })
  }
  return textIn(locale, names.includes(toDo) ? answerTexts.noTodos : answerTexts.noWords)
}

/** Under the name of each recording or page, when there are several. */
function pointsOf(hits: Hit[], firstNumber: number, hasTitles: boolean) {
  return hits
    .map(({ passage: { text, source } }, index) => {
      // Compares with the hit just before, so titles A, A, B, A give three headings.
      const isNew = source.title !== hits[index - 1]?.passage.source.title
      const title = hasTitles && isNew && source.title ? `\n**${plain(source.title)}**\n\n` : ''
      return `${title}- ${plain(text)} [c${firstNumber + index}]`
    })
    .join('\n')
    .trim()
}

export function listed(some: Iterable<string>, locale: Locale) {
  return [...some].join(textIn(locale, answerTexts.comma))
}

/** What people said and wrote is no markdown, and names no source: its signs become wide ones. */
export function plain(text: string) {
  // Shifts a sign to its full-width form: `*` (0x2a) becomes `＊` (0xff0a). A quoted `[c2]` thus
  // can't pass for a mark.
  const wide = (sign: string) => String.fromCharCode(sign.charCodeAt(0) + 0xfee0)
  // Line breaks become spaces, as they could end the list item.
  return text.replace(/\s+/g, ' ').replace(/[*`~[\]<]/g, wide)
}
