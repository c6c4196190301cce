/*
 * Sends the manager of each record a notice once its processing has ended well within a given span
 * of time. Nothing here remembers who was told, so a caller that goes on must pass the last
 * `until` as the next `after`, or records are skipped or told twice.
 */
import type { Text } from '../../src/texts.ts'
import type { World } from '../world.ts'
import { notify } from './notices.ts'
import { readyAt } from './progress.ts'
import { recordName } from './recordAnswers.ts'
import { records, type AudioRecord } from './records.ts'
import { membershipOf } from './teams.ts'

/** Tells people of their records that became ready after the one time and until the other. */
export function tellOfReadyRecords(world: World, after: number, until: number) {
  for (const record of records(world).all()) {
    const time = readyAt(record)
    // A record ready at exactly 2000 counts in the span from 1000 to 2000, not in the one from
    // 2000 to 3000.
    if (time <= after || time > until || !isGoodNews(record)) continue
    const { space, manager } = record
    const membership = membershipOf(world, space, manager)
    // In a personal space, space and manager are the same id, so no membership is needed there.
    if (space !== manager && membership?.member.status !== 'active') continue
    notify(world, manager, {
      type: 'audio.file.completed',
      public_id: record.id,
      team_id: membership?.team.publicId ?? '',
      title,
      values: {},
      content: recordName(record),
    })
  }
}

function isGoodNews({ isFailure, isSpeakerFailure, binnedAt }: AudioRecord) {
  return !isFailure && !isSpeakerFailure && !binnedAt
}

const title: Text = [
  '转写已完成',
  '轉寫已完成',
  'Your transcript is ready',
  '文字起こしが完了しました',
]
