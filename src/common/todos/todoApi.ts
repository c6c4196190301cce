import { idInPath } from '../ids'
import { apiRequest, type ApiResponse } from '../request'
import type { TodoPeriodRange } from './todoPeriods'

/** What the user writes. */
export interface TodoFields {
  title: string
  content: string
  /** "" for none. */
  deadline: string
}

export interface TodoChanges extends Partial<TodoFields> {
  status?: 'done' | 'in_progress'
}

/**
 * The requests for to-dos. They go out with the token that their work began with: after a change of
 * the space, a change still reaches the space that it was meant for.
 */
export function todoApi(token: string) {
  function call(method: 'GET' | 'POST' | 'PUT' | 'DELETE', path = '', data?: object) {
    const header = { Authorization: `Bearer ${token}` }
    return apiRequest({ url: `api/todos${path}`, method, data, header })
  }
  return {
    groups: (range: TodoPeriodRange, page: number, page_size: number): Promise<ApiResponse> =>
      call('GET', '', { group_by: 'audio', page, page_size, ...daysOf(range) }),
    summary: (range: TodoPeriodRange) => call('GET', '/summary', daysOf(range)),
    /** Belongs to no recording without an `audioId`. */
    add: (audioId: string, fields: TodoFields) =>
      call('POST', '', {
        ...(audioId ? { audio_public_id: audioId } : { audio_id: 0 }),
        ...bodyOf(fields),
        status: 'in_progress',
      }),
    /** Touches only what is named: somebody else may have changed the rest since. */
    change: (id: string, changes: TodoChanges) => call('PUT', `/${idInPath(id)}`, bodyOf(changes)),
    remove: (id: string) => call('DELETE', `/${idInPath(id)}`),
  }
}

function daysOf([start_time, end_time]: TodoPeriodRange) {
  return start_time && end_time ? { start_time, end_time } : {}
}

function bodyOf(changes: TodoChanges) {
  return changes.deadline === '' ? { ...changes, deadline: null } : changes
}
