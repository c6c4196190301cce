import { randomText } from '@/common/ids'
import { deleteFolder, userDataDir } from '@/platform/files/files'

const folder = `${userDataDir}/chat-voice`

export const newVoicePath = (): string => `${folder}/${Date.now()}-${randomText().slice(0, 6)}.m4a`

/** At the start of the app: what was being asked when it was killed is never asked again. */
export function dropLeftVoiceQuestions() {
  deleteFolder(folder)
}
