/*
 * Keeps the suggested questions in step with the user, the language and the category. A watcher
 * calls load when one of these, or isDue, changes, and whenReachable calls it again while the list
 * is empty. An answer is taken only if no later load has begun and it still fits the listener.
 */
import { onBeforeUnmount, shallowRef, watch } from 'vue'
import { currentLocale } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { whenReachable } from '@/common/whenReachable'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readAgentOwner } from './agentOwner'
import {
  fetchSuggestedQuestions,
  parseSuggestedQuestions,
  type QuestionCategory,
  type SuggestedQuestion,
} from './suggestedQuestions'

/** What an empty chat offers to ask. Without an answer of the service, that is nothing. */
export function useSuggestedQuestions(category: () => QuestionCategory, isWanted: () => boolean) {
  const questions = shallowRef<readonly SuggestedQuestion[]>([])
  const loads = latestRun()
  /** For whom those of the home page were loaded: they stay until that changes. */
  let loadedFor = ''

  // One string, because watch compares by identity: a new array each time would look like a
  // change.
  const listener = () => {
    const { key, loggedIn } = readAgentOwner()
    return [key, loggedIn, currentLocale(), category()].join(' ')
  }
  const isDue = () => {
    const { loggedIn, ready } = readAgentOwner()
    return isWanted() && isConnected() && (loggedIn ? ready : category() === 'ai')
  }

  async function load() {
    const owner = listener()
    // When only isDue changes, the home page keeps its list; other categories are emptied and
    // loaded anew.
    if (category() === 'ai' && owner === loadedFor) return
    // Comes before the isDue check, so that an older load is overtaken even if this one goes no
    // further.
    const isCurrent = loads.start()
    loadedFor = ''
    questions.value = []
    if (!isDue()) return
    const place = category()
    const { code, data } = await fetchSuggestedQuestions(readAgentOwner(), place, currentLocale())
    // loadedFor stays empty after a failure, so the next call tries again.
    if (code !== 200 || !isCurrent() || listener() !== owner) return
    questions.value = parseSuggestedQuestions(data, place)
    loadedFor = owner
  }

  watch([listener, isDue], load, { immediate: true })
  whenReachable(() => {
    if (!questions.value.length) void load()
  })
  onBeforeUnmount(loads.cancel)
  return questions
}
