/*
 * Turns a finished search into the steps that the chat plays back: what is looked for, the search
 * itself, the website if it was searched, and what was read. Nothing is searched here; all numbers
 * and texts come from the outcome.
 */
import { textIn, type Locale } from '../../src/texts.ts'
import type { Step } from '../data/agentTasks.ts'
import type { Outcome } from './answer.ts'
import { answerTexts } from './answerTexts.ts'
import { listed, plain } from './writeAnswer.ts'

/** Tells what was looked for and read. It was done by then: people get the time to see it. */
export function searchSteps(outcome: Outcome, locale: Locale): Step[] {
  const { words, place, findings, hits, webHits } = outcome
  const purpose = listed(words, locale)
  const looked: Step = {
    purpose: '',
    lasts: 900,
    calls: [
      {
        name: 'api_search',
        purpose,
        arguments: { words: [...words], recordings: place.records.length },
        result: { passages: findings.looked, hits: findings.found },
      },
    ],
  }
  const lookedOnWebsite: Step = {
    purpose: '',
    lasts: 700,
    calls: [
      {
        name: 'web_search',
        purpose,
        arguments: { words: [...words] },
        result: { hits: webHits?.length },
      },
    ],
  }
  const said = textIn(locale, answerTexts.looksFor, { words: plain(purpose) })
  // Each title is read once, and passages without a title get no call. Recordings of the same
  // title share one call, with their texts joined line by line.
  const titles = [...new Set(hits.map(({ passage }) => passage.source.title))].filter(Boolean)
  const read = titles.map((title) => ({
    name: 'read',
    purpose: title,
    arguments: { title },
    result: hits
      .filter(({ passage }) => passage.source.title === title)
      .map(({ passage }) => passage.text)
      .join('\n'),
  }))
  // Steps without content are left out. An empty list of web hits still shows its step, with 0
  // hits, because only a missing list means that the website wasn't searched.
  return [
    ...(words.size > 0 ? [{ kind: 'observation', purpose: said, lasts: 600 } as const] : []),
    looked,
    ...(webHits ? [lookedOnWebsite] : []),
    ...(read.length > 0 ? [{ purpose: '', lasts: 600, calls: read }] : []),
  ]
}
