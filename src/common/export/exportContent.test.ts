/*
 * Checks the text that an export request carries, for the summary and for the transcript, and
 * which options a record's cards lead to. The content is compared as whole strings, so the order
 * of the JSON keys counts as well.
 */
import { expect, test } from 'vitest'
import { emptyCard, type DetailCard } from '../detail/recordDetail'
import { selectExportCopy } from '../i18n/exportSheetTexts'
import {
  buildExportContent,
  exportOptions,
  freshSelection,
  type ExportSelection,
} from './exportContent'

test.each<[selectedKeys: string[], file: string, app?: string]>([
  [['todo'], 'todo'],
  [['summary'], '{"type":"summary"}', 'summary'],
  [['speaker'], '{"type":"summary","summary_kind":"speaker_summary"}'],
  [['card:7'], '{"type":"card","main_task_id":"7"}'],
  [
    ['card:9', 'overview', 'card:7', 'summary', 'summary'],
    '{"type":"aggregate","items":[{"type":"summary"},{"type":"overview"},' +
      '{"type":"card","main_task_id":"9"},{"type":"card","main_task_id":"7"}]}',
  ],
  [[], ''],
  [['summary', 'card: '], ''],
])('of the summary, %j leave as %s', (selectedKeys, file, app = file) => {
  // The third column is given only where an app gets something other than a file does; `app =
  // file` fills in the rest. Keys chosen twice leave once, fixed items come before cards, and
  // 'card: ' has no id, which empties the whole result.
  const selection = { ...freshSelection(), selectedKeys }
  expect(buildExportContent(selection, 'file')).toBe(file)
  expect(buildExportContent(selection, 'thirdparty')).toBe(app)
})

test('a transcript takes its translation along, once a language is chosen', () => {
  const selection: ExportSelection = {
    ...freshSelection(),
    tab: 'transcript',
    includeTimestamp: false,
    includeTranslation: true,
  }
  // A translation without a language is refused outright, not exported as the original alone.
  expect(buildExportContent(selection, 'file')).toBe('')
  selection.translationLanguage = 'ko'
  expect(buildExportContent(selection, 'file')).toBe(
    '{"type":"transliterate",' +
      '"transcript_outputs":[{"kind":"original"},{"kind":"translation","language":"ko"}],' +
      '"include_speaker":true,"include_timestamp":false}',
  )
})

test('what is written can be chosen, and of the templates the one that is open', () => {
  const card = (kind: string, change: Partial<DetailCard>) => ({ ...emptyCard(kind), ...change })
  const cards = [
    card('speaker_summary', { id: '1', status: 'processing' }),
    card('ai_notes', { content: 'Notes' }),
    card('user', { id: '7', title: 'Letter' }),
    card('36', { id: '8' }),
    card('36', { id: '9' }),
  ]
  const options = exportOptions(cards, '9', selectExportCopy('en-US'))
  expect(options.slice(3)).toEqual([
    { key: 'overview', label: 'Overview' },
    { key: 'card:7', label: 'Letter' },
    { key: 'card:9', label: 'Meeting template' },
  ])
})
