import { ref, shallowRef } from 'vue'
import { apiRequest } from '@/common/request'
import { readProfileOptions, type ProfileOptions } from '@/common/types/profileOptions'
import { logFor } from '@/platform/log'
import { onPageShow } from '@/platform/pages/pageLife'

const { warn } = logFor('pages/profile', '[UserProfile]')

/** Loaded whenever the page shows, until they are there. */
export function useSurveyOptions() {
  const options = shallowRef<ProfileOptions>()
  const isLoading = ref(false)

  async function load() {
    if (isLoading.value || options.value) return
    isLoading.value = true
    options.value = await fetchOptions()
    isLoading.value = false
  }
  onPageShow(load)

  return { options, isLoading, load }
}

async function fetchOptions(): Promise<ProfileOptions | undefined> {
  const { code, data } = await apiRequest({ url: 'api/profile/options', method: 'GET' })
  if (code !== 200 || data === null) {
    warn('options failed', code)
    return undefined
  }
  const options = readProfileOptions(data)
  if (!options) {
    warn('options incomplete')
    return undefined
  }
  // What stands first is chosen more often, and ages have an order of their own.
  return {
    ...options,
    source: shuffled(options.source),
    industry: shuffled(options.industry),
    position: shuffled(options.position),
  }
}

function shuffled<T>(list: readonly T[]): T[] {
  const rest = [...list]
  return list.flatMap(() => rest.splice(Math.floor(Math.random() * rest.length), 1))
}
