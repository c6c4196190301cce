/*
 * Loads the options of the profile questionnaire and offers them to the page as reactive state.
 * Each time the page shows, `load` runs the shared content loader with `fetchOptions` and
 * `readOptions`, and the result arrives in `content`, from which the computed values derive. While
 * a value is there, `load` does nothing, so the shuffled order does not change under the user.
 */
import { computed, shallowReactive } from 'vue'
import { createContentLoad, freshContent } from '@/common/contentLoad'
import { apiRequest } from '@/common/request'
import { readProfileOptions, type ProfileOptions } from '@/common/types/profileOptions'
import { logFor } from '@/platform/log'
import { onPageShow } from '@/platform/pages/pageLife'
import { loginIdentity } from '@/store/spaceIdentity'

const { warn } = logFor('pages/profile', '[UserProfile]')

/** Loaded whenever the page shows, until they are there. */
export function useSurveyOptions() {
  const content = shallowReactive(freshContent<ProfileOptions | null>(null))
  const loads = createContentLoad(content, {
    identity: loginIdentity,
    fetch: fetchOptions,
    read: readOptions,
  })
  async function load() {
    // A null value counts as not loaded, so the next show or a call from the page tries again.
    if (!content.loading && !content.value) await loads.load()
  }
  onPageShow(load)

  return {
    content,
    options: computed(() => content.value),
    isLoading: computed(() => !content.ready),
    load,
  }
}

async function fetchOptions() {
  const answer = await apiRequest({ url: 'api/profile/options', method: 'GET' })
  if (answer.code !== 200 || answer.data === null) warn('options failed', answer.code)
  return answer
}

function readOptions(data: unknown): ProfileOptions | null {
  const options = readProfileOptions(data)
  if (!options) {
    // Null data has already been logged by `fetchOptions`.
    if (data !== null) warn('options incomplete')
    return null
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
  // Takes one random item out of the copy per round: from a, b, c an index of 1 gives b and leaves
  // a, c. The given list stays as it is.
  return list.flatMap(() => rest.splice(Math.floor(Math.random() * rest.length), 1))
}
