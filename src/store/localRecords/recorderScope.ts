import { storedText } from '@/common/storedText'
import { writeStorage } from '@/platform/storage'

/** In which space the recorder was started: a kill may come before the record. */
const key = 'recorder:session_scope'

export const recorderScope = () => storedText(key)

export function rememberRecorderScope(scope: string) {
  writeStorage(key, scope)
}
