import { defaultLocale, isLocale } from '@/texts'
import { inLocale, section, type InLocale } from '../i18n/catalogue'

/** Words of the to-dos tab and its sheets. */
const texts = section({
  all: ['全部', '全部', 'All', 'すべて'],
  day: ['日', '日', 'Day', '日'],
  week: ['周', '週', 'Week', '週'],
  month: ['月', '月', 'Month', '月'],
  date: ['选择日期', '選擇日期', 'Select date', '日付を選択'],
  selectWeek: ['选择周', '選擇週', 'Select week', '週を選択'],
  selectMonth: ['选择月份', '選擇月份', 'Select month', '月を選択'],
  confirm: ['确定', '確定', 'Confirm', '確定'],
  count: ['共{count}项', '共{count}項', '{count} {count|item|items}', '全{count}件'],
  untitledAudio: ['未命名录音', '未命名錄音', 'Untitled recording', '無題の録音'],
  add: ['新增待办', '新增待辦', 'New to-do', 'タスクを追加'],
  empty: ['暂无待办', '暫無待辦', 'No to-dos', 'タスクはありません'],
  emptyHint: [
    '试试其他日期或筛选条件，也可以新增一条待办。',
    '試試其他日期或篩選條件，也可以新增一條待辦。',
    'Try another date or filter, or add a new to-do.',
    '日付や条件を変更するか、新しいタスクを追加してください。',
  ],
  loadFailed: [
    '待办加载失败，请重试',
    '待辦載入失敗，請重試',
    'Could not load to-dos. Please retry.',
    'タスクを読み込めませんでした。再試行してください。',
  ],
  saveFailed: [
    '待办保存失败，请重试',
    '待辦儲存失敗，請重試',
    'Could not save the to-do. Please retry.',
    'タスクを保存できませんでした。再試行してください。',
  ],
  deleteFailed: [
    '待办删除失败，请重试',
    '待辦刪除失敗，請重試',
    'Could not delete the to-do. Please retry.',
    'タスクを削除できませんでした。再試行してください。',
  ],
  reminderUnavailable: [
    '待办已保存，日历提醒未添加，请稍后重试。',
    '待辦已儲存，日曆提醒未新增，請稍後重試。',
    'To-do saved, but the calendar reminder could not be added. Please retry later.',
    'タスクは保存されましたが、カレンダー通知を追加できませんでした。後で再試行してください。',
  ],
  unsupported: [
    '待办服务尚未更新，请稍后重试',
    '待辦服務尚未更新，請稍後重試',
    'The to-do service is awaiting an update. Please retry later.',
    'タスクサービスの更新をお待ちください。',
  ],
  summaryFailed: [
    '数量暂不可用，点击重试',
    '數量暫不可用，點擊重試',
    'Count unavailable. Tap to retry.',
    '件数を取得できません。タップして再試行。',
  ],
})

/**
 * Shared by both Chinese columns and the Japanese one, which write the months alike.
 */
const chineseMonths = '1月 2月 3月 4月 5月 6月 7月 8月 9月 10月 11月 12月'
/**
 * An entry holds one string per language, so each list is a single string with its names parted by
 * one space. No name may contain a space itself, and the order counts, as names are found by their
 * position.
 */
const lists = section({
  months: [
    chineseMonths,
    chineseMonths,
    'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec',
    chineseMonths,
  ],
  weekdays: [
    '周日 周一 周二 周三 周四 周五 周六',
    '週日 週一 週二 週三 週四 週五 週六',
    'Sun Mon Tue Wed Thu Fri Sat',
    '日 月 火 水 木 金 土',
  ],
})

/**
 * Takes its plain texts from the keys of `texts`, so a new entry there appears here by itself.
 */
export interface TodoCopy extends InLocale<typeof texts> {
  /**
   * From January on: the name of month 3 is at index 2.
   */
  readonly months: readonly string[]
  /** From Sunday on. */
  readonly weekdays: readonly string[]
}

export function selectTodoTexts(locale: string): TodoCopy {
  // An unknown locale gets the texts of the default one instead of failing.
  const known = isLocale(locale) ? locale : defaultLocale
  const { months, weekdays } = inLocale(lists, known)
  return { ...inLocale(texts, known), months: months.split(' '), weekdays: weekdays.split(' ') }
}
