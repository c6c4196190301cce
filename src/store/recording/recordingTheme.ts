import { computed } from 'vue'
import { resolveWorkspaceTheme, themeCssVariables } from '@/common/workspaceTheme'
import { isTeamRecording } from './recordingSession'

/** The colours of the space that the recording belongs to, wherever the user has gone since. */
export const recordingTheme = computed(() =>
  resolveWorkspaceTheme(isTeamRecording() ? 'team' : 'personal'),
)

export const recordingThemeStyle = computed(() => themeCssVariables(recordingTheme.value))
