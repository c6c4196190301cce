import { ref, toRaw } from 'vue'
import { currentLocale } from '@/common/i18n'
import { selectRecordingCommentTexts } from '@/common/i18n/recordingCommentTexts'
import {
  captureWorkspaceContext,
  WorkspaceAccessError,
  workspaceScopeKey,
} from '@/common/team/workspaceContext'
import type { RecordingMark } from '@/common/types/recording'
import { updateRecord } from '../listStore'
import { userInfo } from '../userInfo'
import { recordingWorkspace } from './recordingSession'
import { liveMarks, recordId, recordTime } from './recordingState'

// Comments that the user writes while the recording runs.

export const marksSaving = ref(false)

let newComments = 0
let legacyComments = 0
const legacyIds = new WeakMap<RecordingMark, string>()

/** Comments of older versions have no id of their own; they get one that stays. */
export function markLocalId(mark: RecordingMark): string {
  if (mark.local_id) return mark.local_id
  const entry = toRaw(mark)
  const id = legacyIds.get(entry) ?? `legacy-comment:${++legacyComments}`
  legacyIds.set(entry, id)
  return id
}

/**
 * Adds a comment at this moment of the recording, or changes the one with the key. False when it was
 * not saved; like every save, it throws when the user has left the space of the recording.
 */
export async function upsertRecordingMark(text: string, key = ''): Promise<boolean> {
  const content = text.trim()
  if (!content || marksSaving.value) return false
  if (!key) return saveRecordingMarks([...liveMarks.value, newMark(content)])
  const isKnown = liveMarks.value.some((mark) => markLocalId(mark) === key)
  return (
    isKnown &&
    saveRecordingMarks(
      liveMarks.value.map((mark) => (markLocalId(mark) === key ? { ...mark, content } : mark)),
    )
  )
}

function newMark(content: string): RecordingMark {
  const anonymous = selectRecordingCommentTexts(currentLocale()).anonymous
  return {
    local_id: `comment:${Date.now()}:${++newComments}`,
    mark_time: recordTime.value * 1000,
    content,
    nickname: userInfo.nickname || anonymous,
    avatar: userInfo.avatar,
    created_at: new Date().toISOString(),
  }
}

/** The record has them first: what the screen shows is safe. */
export async function saveRecordingMarks(list: readonly RecordingMark[]): Promise<boolean> {
  const id = recordId.value
  if (id <= 0 || marksSaving.value) return false
  assertOwnSpace()
  const marks = list.map((mark) => ({ ...mark, local_id: markLocalId(mark) }))
  marksSaving.value = true
  try {
    await updateRecord(id, { marks })
    if (recordId.value !== id) return false
    liveMarks.value = marks
    return true
  } finally {
    marksSaving.value = false
  }
}

/** Who recorded while signed out may have signed in since; a renewed token is no other space either. */
function assertOwnSpace() {
  const workspace = recordingWorkspace()
  if (!workspace.account && !workspace.teamId) return
  const isHere = workspaceScopeKey(workspace) === workspaceScopeKey(captureWorkspaceContext())
  if (!isHere) throw new WorkspaceAccessError('stale')
}
