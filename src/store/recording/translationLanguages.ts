/*
 * Keeps the list of translation languages in shared refs, along with whether it is loading or its
 * last load failed.
 */
import { ref, shallowRef } from 'vue'
import { fetchTranslationLanguages } from '@/common/detail/transcriptApi'
import { coerceString, listOf, recordOf, type ReadBy } from '@/common/json'

export type TranslationLanguageOption = ReadBy<typeof readOption>
const readOption = recordOf({ code: coerceString, label: coerceString })
/**
 * An entry without a code becomes null instead of an option.
 */
const readOptions = listOf((value) => {
  const option = readOption(value)
  return option.code ? option : null
})

/** What the live transcript can be translated into. */
export const translationLanguageOptions = shallowRef<TranslationLanguageOption[]>([])
export const translationLanguagesLoading = ref(false)
export const translationLanguagesFailed = ref(false)

/** Loads them once; after a failure, the next call tries again. */
export async function loadTranslationLanguages() {
  // The loading flag stops a second request while the first is under way. After a failure the list
  // is still empty, which lets the next call through.
  if (translationLanguageOptions.value.length || translationLanguagesLoading.value) return
  translationLanguagesLoading.value = true
  const { code, data } = await fetchTranslationLanguages()
  translationLanguagesLoading.value = false
  translationLanguagesFailed.value = code !== 200
  if (code === 200) translationLanguageOptions.value = readOptions(data)
}
