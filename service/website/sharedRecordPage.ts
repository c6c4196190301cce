/*
 * Builds the page of a shared recording as HTML on the server. Details, progress, transcript and a
 * possibly corrected summary are gathered first, then one template puts them into a header with
 * the sound, a summary, a transcript and a footer that leads to the app. Helpers make the pieces,
 * and the times in the text become buttons that carry their moment in milliseconds. One small
 * script listens for clicks on the whole page and moves the player to that moment.
 */
import { html } from 'hono/html'
import { textIn, type Locale, type Text } from '../../src/texts.ts'
import { findCard, newCard } from '../data/cards.ts'
import { progressOf } from '../data/progress.ts'
import { recordName } from '../data/recordAnswers.ts'
import { recordDetail, speakerNames } from '../data/recordDetail.ts'
import type { AudioRecord } from '../data/records.ts'
import { speakerLabel } from '../data/speakers.ts'
import { transcriptOf } from '../data/transcripts.ts'
import { readText } from '../documents/inBackground.ts'
import type { Visit } from '../hosts.ts'
import { clockText } from '../speech/clockText.ts'
import type { Sentence } from '../speech/transcript.ts'
import { turnsOf } from '../speech/turns.ts'
import { openInApp } from './appPage.ts'
import { documentHtml } from './documentHtml.ts'
import { sharedRecordStyle } from './sharedRecordStyle.ts'

type Chapter = Awaited<ReturnType<typeof recordDetail>>['chapters'][number]

/** A recording as people see it who follow a link: to hear and to read, without the app. */
export async function sharedRecordPage(
  visit: Visit,
  record: AudioRecord,
  locale: Locale,
  link: string,
) {
  const { chapters, file_public_url: sound } = await recordDetail(visit, record, '')
  const { status } = progressOf(record)
  // A transcript is asked for only after success; in any other state the list stays empty and the
  // page shows a note instead.
  const sentences = status === 'success' ? await transcriptOf(visit.world, record) : []
  // What somebody has corrected says more than the chapters, which start the sound.
  const corrected = findCard(visit.world, record, newCard(record, 'summary').id)?.content
  // Only a missing correction falls back to the chapters; an empty text still counts as a
  // correction.
  const summary =
    corrected === undefined ? chapters.map(chapterOf) : documentHtml(await readText(corrected))
  const name = recordName(record)
  const day = new Date(record.createdAt).toLocaleDateString(locale, { dateStyle: 'long' })
  // Hono's html escapes the strings put into it and leaves out false and undefined, which is why a
  // part can be switched off with &&. The duration is in seconds, while clockText takes
  // milliseconds as the buttons carry them: 65 becomes 65000.
  return html`<!doctype html>
    <html lang="${locale}">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
      <meta name="robots" content="noindex" />
      <meta name="referrer" content="no-referrer" />
      <meta name="theme-color" content="#f4f4f6" />
      <link rel="icon" href="/static/icon.svg" />
      <title>${name}</title>
      <style>
        ${sharedRecordStyle}
      </style>
      <header>
        <h1 lang="${record.language}">${name}</h1>
        <p>
          ${[day, record.duration > 0 && clockText(record.duration * 1000)].filter(Boolean).join(' · ')}
        </p>
        ${sound && html`<audio controls preload="metadata" src="${sound}"></audio>`}
      </header>
      <main lang="${record.language}">
        ${sentences.length === 0 && html`<p class="note" lang="${locale}">${noText(locale, status)}</p>`}
        ${summary.length > 0 && section(locale, texts.summary, summary)}
        ${sentences.length > 0 && transcript(visit, locale, record, sentences)}
      </main>
      <footer>${openInApp(locale, link)}</footer>
      <script>
        document.addEventListener('click', ({ target }) => {
          const moment = target.closest('[data-at]')
          const player = document.querySelector('audio')
          if (!moment || !player) return
          player.currentTime = Number(moment.dataset.at) / 1000
          player.play()
        })
      </script>
    </html>`
}

/**
 * Success without sentences is as final as failure: both say that there is no text. Any other
 * status asks the reader to come back.
 */
function noText(locale: Locale, status: string) {
  const isOver = status === 'success' || status === 'failed'
  return textIn(locale, isOver ? texts.none : texts.working)
}

/**
 * The heading is in the reader's language, the parts in that of the recording, so the heading
 * carries its own lang inside main.
 */
function section(locale: Locale, heading: Text, parts: ReturnType<typeof html>[]) {
  return html`<section>
    <h2 lang="${locale}">${textIn(locale, heading)}</h2>
    ${parts}
  </section>`
}

function chapterOf({ start_ms, title, summary }: Chapter) {
  return html`
    <h3>${moment(start_ms)} ${title}</h3>
    <p>${summary}</p>
  `
}

function transcript(visit: Visit, locale: Locale, record: AudioRecord, sentences: Sentence[]) {
  const names = speakerNames(visit, record).speaker_name_map
  // Speakers are counted from 0 but shown from 1: without a name, speaker 0 gets the number 1 in
  // the label.
  const nameOf = (speaker: number) =>
    names.find((one) => one.speaker_id === speaker)?.name ??
    textIn(locale, speakerLabel, { number: speaker + 1 })
  const turns = turnsOf(sentences, nameOf).map(
    ({ speaker, begin, text }) => html`
      <h4>${speaker} ${moment(begin)}</h4>
      <p>${text}</p>
    `,
  )
  return section(locale, texts.transcript, turns)
}

/** Plays from there. */
function moment(time: number) {
  // The script of the page divides by 1000, so 65000 moves the player to 65 seconds.
  return html`<button type="button" data-at="${time}">${clockText(time)}</button>`
}

const texts = {
  summary: ['总结', '總結', 'Summary', '要約'],
  transcript: ['逐字稿', '逐字稿', 'Transcript', '文字起こし'],
  working: [
    '正在整理文字，请稍后再来查看。',
    '正在整理文字，請稍後再回來查看。',
    'The text is still being prepared. Please come back in a moment.',
    'テキストを準備しています。しばらくしてからもう一度ご覧ください。',
  ],
  none: [
    '这段录音没有可显示的文字。',
    '這段錄音沒有可顯示的文字。',
    'There is no text for this recording.',
    'この録音には表示できるテキストがありません。',
  ],
} satisfies Record<string, Text>
