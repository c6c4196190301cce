/*
 * Reads which models the service offers and lets the user choose model, mode and web search. A
 * choice goes into the shared preferences and is persisted, while the offer lives in the session
 * state, whose `modelCode` falls back to the default when the preferred one isn't offered. Loading
 * may therefore undo a choice that has left the offer, and choosing checks the offer first.
 */
import { noFailure, type AgentFailure } from '@/common/agent/agentRecords'
import { uniqueBy } from '@/common/agent/agentValues'
import { coerceObject, trimmedString } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { todayDateKey } from '@/common/todos/todoPeriods'
import type { SessionCore } from './sessionCore'
import type { SessionSending } from './sessionSending'

/** What the service offers to answer with. */
export function createSessionModels(core: SessionCore) {
  const { state, hooks } = core
  const { inputPreferences } = hooks
  const loads = latestRun(core.moment)
  /** When they were asked for: their names are in the language of the app, and the offer changes. */
  let offeredIn = ''

  async function loadModels() {
    core.syncOwner()
    // An offer made on another day or in another language is read again, and so is an empty one.
    const now = `${hooks.locale()} ${todayDateKey()}`
    if (state.modelsLoading || (state.models.length && offeredIn === now)) return
    const { loggedIn, ready } = core.owner()
    const obstacle = !loggedIn || !ready ? 'login' : hooks.online() ? '' : 'offline'
    // With no obstacle the kind is empty, which takes away an earlier error before asking.
    fail({ kind: obstacle, message: '' })
    if (obstacle) return
    const isCurrent = loads.start()
    // Remembered before waiting: if the user picks another model meanwhile, that choice isn't
    // undone below.
    const preferred = inputPreferences.modelCode
    state.modelsLoading = true
    const reply = await hooks.api.models(core.owner())
    if (!isCurrent()) return
    const offer = reply.code === 200 ? readOffer(reply.data) : null
    Object.assign(state, { modelsLoading: false, modelsError: noFailure })
    if (!offer) {
      // A reply with 200 that can't be read is passed on as no reply, since its code would not
      // tell of a failure.
      fail(core.failureOf(reply.code === 200 ? undefined : reply))
      return
    }
    Object.assign(state, offer)
    // Set only after success, so a failed attempt doesn't keep the next one from asking.
    offeredIn = now
    // An empty offer proves nothing about the preferred model, and `every` would be true for it.
    const isGone = offer.models.length > 0 && offer.models.every(({ code }) => code !== preferred)
    if (preferred && isGone && inputPreferences.modelCode === preferred) chooseModel('')
  }

  /** Those that were offered before can still be chosen. */
  function fail(failure: AgentFailure) {
    state.modelsError = state.models.length ? noFailure : failure
  }

  // An empty code means no preference, and the session then uses the default of the offer.
  function chooseModel(code: string) {
    inputPreferences.modelCode = code
    inputPreferences.persistModel(code)
  }

  return { loadModels, chooseModel }
}

export type SessionModels = ReturnType<typeof createSessionModels>

/** Null for an answer that can't be read. */
function readOffer(value: unknown) {
  const { models, default_model_code, web_search_enabled } = coerceObject(value)
  if (!Array.isArray(models)) return null
  const known = models.map(coerceObject).map(({ model_code, display_name }) => {
    const code = trimmedString(model_code)
    return { code, name: trimmedString(display_name) || code }
  })
  // Entries without a code can't be chosen, and a code listed twice would show twice.
  const offered = uniqueBy(
    known.filter(({ code }) => code),
    ({ code }) => code,
  )
  const wanted = trimmedString(default_model_code)
  // If the service names "b" but offers only "a" and "c", "a" becomes the default. With nothing
  // offered the code is empty.
  const byDefault = offered.find(({ code }) => code === wanted) ?? offered[0]
  return {
    models: offered,
    defaultModelCode: byDefault?.code ?? '',
    webSearchAvailable: web_search_enabled === true,
  }
}

/** How the user wants to be answered, in every chat of this phone. */
export function createSessionChoices(
  core: SessionCore,
  { busy }: SessionSending,
  { chooseModel }: SessionModels,
) {
  const { state, hooks } = core
  const { inputPreferences, webSearchPreference } = hooks

  /** Nothing changes under an answer that is on its way. */
  function canChange(isOffered = () => true): boolean {
    // Comes first because a change of owner resets the session. `isOffered` is a function so that
    // it looks at the state after that.
    core.syncOwner()
    return isOffered() && !busy()
  }

  // Called after the change is made, so refused choices aren't tracked.
  const tell = (setting: string, value: unknown) => core.track('setting', { setting, value })

  return {
    selectMode(mode: 'fast' | 'deep') {
      if (!canChange()) return
      inputPreferences.thinkingStrength = mode
      inputPreferences.persistMode(mode)
      tell('thinking_strength', mode)
    },
    selectModel(code: string) {
      if (!canChange(() => state.models.some((model) => model.code === code))) return
      chooseModel(code)
      tell('model', code)
    },
    setWebSearchEnabled(value: boolean) {
      if (!canChange(() => state.webSearchAvailable)) return
      webSearchPreference.enabled = value
      webSearchPreference.persist(value)
      tell('web_search', value)
    },
  }
}
