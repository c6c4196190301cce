import { computed, ref } from 'vue'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'

export const palettes = ['personal', 'team'] as const

export const palette = ref<(typeof palettes)[number]>('personal')

/** For the `theme` of whatever is shown. */
export const kitTheme = computed(() => resolveWorkspaceTheme(palette.value))
