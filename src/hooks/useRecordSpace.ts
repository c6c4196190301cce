/*
 * Adds the space's identity, turned into a string, and the home texts for the current locale to
 * the look taken from `useSpaceLook`.
 */
import { computed } from 'vue'
import { currentLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { spaceIdentity } from '@/store/spaceIdentity'
import { useSpaceLook } from './useSpaceLook'

/** Whose records a page shows, and how. */
export function useRecordSpace() {
  const { isInTeam, theme } = useSpaceLook()
  const copy = computed(() => selectHomeTexts(currentLocale()))
  const identity = computed(() => String(spaceIdentity()))
  return { identity, isInTeam, theme, copy }
}
