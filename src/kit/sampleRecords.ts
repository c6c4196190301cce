/*
 * Builds made-up records, and the list items derived from them, in the reader's language. A record
 * goes through the same reader as an answer of the service; an item is then made from a record,
 * gets playback fields and overrides, and has its status presented last. Both functions take the
 * locale when they are called, so a later change of language needs a new call.
 */
import { currentLocale, translate } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import type { CardPlayback } from '@/common/records/fileCardPlayback'
import { toHomeListItem, type HomeListItem } from '@/common/records/homeListItem'
import { presentRecordStatus } from '@/common/records/recordStatus'
import { readRecordingItem, type RecordingItem } from '@/common/types/recording'
import { textIn, type Text } from '@/texts'

/**
 * One short and one very long name: even indexes get the short one, odd indexes the long one.
 */
const names: Text[] = [
  ['产品周会', '產品週會', 'Weekly product sync', '製品定例会議'],
  [
    '2026年度第三季度产品规划与跨部门协作会议纪要（含市场、研发、设计三组的讨论）',
    '2026 年度第三季產品規劃與跨部門協作會議記錄（含行銷、研發、設計三組的討論）',
    'Interview with the new head of research about the plans for the third quarter and the year to come',
    '2026年度第3四半期の製品計画と部門横断の協力体制に関する会議（マーケティング、開発、デザイン）',
  ],
]

/**
 * Index % 5 of these are used, so index 0 has none, 4 has all four and 5 has none again.
 */
const points: Text[] = [
  [
    '发布日期定在九月十二日，灰度从百分之五开始，由市场团队统一通知客户',
    '發布日期定在九月十二日，灰度從百分之五開始，由行銷團隊統一通知客戶',
    'The release is set for September 12 and begins with five percent of all customers',
    'リリースは9月12日、対象は全顧客の5%から始め、案内はマーケティングチームが行う',
  ],
  ['保留两种价格方案', '保留兩種價格方案', 'Both price plans stay', '料金プランは二種類のまま'],
  [
    '王芳整理用户访谈',
    '王芳整理使用者訪談',
    'Fang sums up the interviews',
    '王芳がインタビューを整理',
  ],
  ['下周三再次确认', '下週三再次確認', 'Another look next Wednesday', '来週水曜に再確認'],
]

/** A record of the service in the reader's language. */
export function sampleRecord(index = 0, more: Partial<RecordingItem> = {}): RecordingItem {
  const locale = currentLocale()
  const name = names[index % names.length]
  return {
    ...readRecordingItem({
      public_id: `aud_${index}`,
      name: name && textIn(locale, name),
      time: String(Date.now() - index * 7_200_000),
      duration: 3725 + index * 60,
      status: 'success',
      list_status: 'success',
      source: 'recording',
      file_url: 'https://example.com/sound.mp3',
      ai_topics: points.slice(0, index % 5).map((point) => textIn(locale, point)),
    }),
    ...more,
  }
}

const silent: Pick<CardPlayback, 'playbackActive' | 'loading' | 'seekable'> = {
  playbackActive: false,
  loading: false,
  seekable: false,
}

/** What a card wants to know, with some of it changed. */
export function sampleFile(
  record: RecordingItem = sampleRecord(),
  more: Partial<HomeListItem & CardPlayback> = {},
) {
  // The overrides come last to win over the record and the silent playback, and before the status
  // is presented, so that a changed status shows.
  const item = { ...toHomeListItem(record, selectHomeTexts(currentLocale())), ...silent, ...more }
  return presentRecordStatus(item, { text: translate })
}
