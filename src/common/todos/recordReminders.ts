import { fetchRecordTodos } from '../detail/detailApi'
import { trimmedString } from '../json'
import { stillListed } from '../lookup'
import { calendarReminderIds } from './calendarReminders'

/** The to-dos of a record that the phone reminds of. Once the record is gone, nobody can tell. */
export async function remindedTodosOf(recordId: string): Promise<string[]> {
  const ids = calendarReminderIds.value
  if (!ids.length) return []
  const fetch = (page: number) => fetchRecordTodos(recordId, false, page)
  return (await stillListed(fetch, ids, ({ public_id }) => trimmedString(public_id))) ?? []
}
