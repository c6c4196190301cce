/*
 * Offers the languages of a transcript, switches to a translation that is there, and orders one
 * that isn't. An order puts a pending task into the shared state, and refreshTranslationTasks then
 * keeps asking the service while a task runs. When a translation that was running has succeeded,
 * the core reloads the transcript. The state and the checks for visits and writes come from the
 * core, and stop ends the timer and the requests when the user leaves.
 */
import {
  fetchTranslationLanguages,
  fetchTranslationTasks,
  orderTranslation,
} from '@/common/detail/transcriptApi'
import { coerceObject, jsonString, listOf } from '@/common/json'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { lookUp } from '@/common/lookup'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { isAccepted, unusable } from './answers'
import type { TranscriptCore, TranscriptTarget, TranslationTask } from './transcriptState'

const pollInterval = 3000

const isRunning = ({ status }: TranslationTask) => status === 'pending' || status === 'processing'

/** The languages that a transcript can be read in, and the service's work on new ones. */
export function createTranscriptTranslation(core: TranscriptCore, mayLoad: () => boolean) {
  const { state, host } = core
  const languageLoads = latestRun()
  const taskLoads = latestRun()
  // True while a list of tasks is on its way; another call then returns at once.
  let isAsking = false
  let timer: ReturnType<typeof setTimeout> | undefined

  /** After every change of the sentences, the tasks or the language. */
  function updateCodes() {
    const { translationTasks, sentences, language } = state
    const running = translationTasks.filter(isRunning).map((task) => task.language)
    const done = translationTasks.filter(({ status }) => status === 'success')
    const codes = new Set(done.map((task) => task.language))
    // A running translation may already have some sentences, but isn't offered yet. With "en"
    // processing, "ja" successful and sentences in "en" and "fr", the translated codes are "ja"
    // and "fr".
    for (const code of translatedInto(sentences, language)) {
      if (!running.includes(code)) codes.add(code)
    }
    state.processingCodes = [...new Set(running)]
    state.translatedCodes = [...codes]
  }

  async function loadTranslationLanguages() {
    if (!core.mayRead('translationLanguages') || state.loadingLanguages) return
    const isHere = core.visit()
    const isLatest = languageLoads.start()
    state.loadingLanguages = true
    const answer = await fetchTranslationLanguages('flash')
    if (!isHere() || !isLatest()) return
    state.loadingLanguages = false
    core.settle('translationLanguages', answer)
    if (!isAccepted(answer)) return
    state.translationOptions = readLanguages(answer.data)
    state.hasLanguages = true
  }

  /** Shows the transcript in a language, or has it translated first. */
  async function selectTranslation(target: TranscriptTarget, code: string): Promise<boolean> {
    const language = code.trim()
    if (!core.holds(target) || !language || state.submittingTranslation) return false
    if (state.translatedCodes.includes(language)) {
      // Notes why the service can't be asked, before showIn changes anything.
      if (!mayLoad()) return false
      await core.showIn(language)
      // While a write runs, showIn just remembers the language, and that counts as success too.
      return core.holds(target) && (state.saving || (state.language === language && !state.error))
    }
    return core.mayWrite() && order(target, language)
  }

  async function order(target: TranscriptTarget, language: string): Promise<boolean> {
    const isOffered = state.translationOptions.some(({ code }) => code === language)
    // One translation at a time: while "en" is processing, an order for "ja" ends here.
    if (target.share || state.processingCodes.length > 0 || !isOffered) return false
    if (state.speakerTaskStatus === 'processing') {
      host.notify(translate('detail.translation.speakersFirst'))
      return false
    }
    const isHere = core.visit()
    // The visit decides whether the tasks are asked for, the hold whether the state is touched.
    // The hold survives leaving and coming back, so submittingTranslation is lowered then too.
    const isHeld = core.hold()
    const fetchTasks = () => fetchTranslationTasks(target.id)
    state.submittingTranslation = true
    const isOrdered = await core.write(
      target,
      'translate',
      () => orderTranslation(target.id, language),
      {
        name: `transcript:${target.id}:new:${language}`,
        isNew: true,
        find: lookUp(fetchTasks, (data) =>
          readTasks(data)?.some(
            (task) => task.language === language && (isRunning(task) || task.status === 'success'),
          ),
        ),
        // The hold is asked at the moment of the call, because showOrdered writes into whichever
        // transcript is loaded then.
        taken: () => isHeld() && showOrdered(language),
      },
    )
    if (isOrdered && isHere()) await refreshTranslationTasks(target)
    if (isHeld()) state.submittingTranslation = false
    return isOrdered
  }

  function showOrdered(language: string) {
    // A list that was asked for before doesn't know this task.
    stopAsking()
    // An earlier task in this language, such as a failed one, gives way to the new pending one.
    const others = state.translationTasks.filter((task) => task.language !== language)
    // The new values are worked out before any is assigned, so keptIn still gets the former
    // language.
    Object.assign(state, {
      language,
      sentences: state.sentences.map((sentence) => keptIn(state.language, sentence)),
      translationTasks: [...others, { language, status: 'pending' }],
    })
    updateCodes()
  }

  async function refreshTranslationTasks(target: TranscriptTarget) {
    if (!core.holds(target) || target.share || isAsking) return
    if (!core.mayRead('translationTasks')) {
      // Offline the timer goes on while a translation runs; without a login it isn't set again.
      if (!host.online()) follow()
      return
    }
    const isHere = core.visit()
    const isLatest = taskLoads.start()
    isAsking = true
    const answer = await fetchTranslationTasks(target.id)
    // isAsking is left alone here: stopAsking has lowered it already, and a newer request may have
    // raised it since.
    if (!isHere() || !isLatest()) return
    isAsking = false
    const tasks = isAccepted(answer) ? readTasks(answer.data) : null
    // An accepted answer without a list counts as a failure.
    core.settle('translationTasks', tasks || !isAccepted(answer) ? answer : unusable)
    if (tasks) {
      // Kept before updateCodes replaces it. If it holds "en" and the new list says "success" for
      // "en", the transcript is reloaded; if what ended has no success among it, the user is told.
      const before = state.processingCodes
      state.translationTasks = tasks
      updateCodes()
      const ended = tasks.filter((task) => before.includes(task.language) && !isRunning(task))
      if (ended.some(({ status }) => status === 'success')) core.reload()
      else if (ended.length) host.notify(host.operationFailedText?.() ?? host.failedText())
    }
    follow()
  }

  /** Looks again soon, while the service translates. */
  function follow() {
    // Clearing the old timer first keeps it to one at a time.
    clearTimeout(timer)
    const target = core.target()
    state.pollingTranslation = target !== null && !target.share && state.processingCodes.length > 0
    if (!target || !state.pollingTranslation) return
    timer = setTimeout(() => void refreshTranslationTasks(target), pollInterval)
  }

  function stopAsking() {
    // The cancelled request returns early and would leave this up, which would block later calls.
    isAsking = false
    taskLoads.cancel()
  }

  function stop() {
    clearTimeout(timer)
    stopAsking()
    languageLoads.cancel()
    state.pollingTranslation = false
  }

  return {
    updateCodes,
    loadTranslationLanguages,
    selectTranslation,
    refreshTranslationTasks,
    stop,
  }
}

/** What it reads in the present language isn't taken for the next one. */
function keptIn(language: string, sentence: TranscriptSentence): TranscriptSentence {
  const { translations, translation_text: text } = sentence
  if (!language || !text) return sentence
  // With "en" and the text "Hello", translations gains en: "Hello" and the text becomes empty. An
  // "en" entry that is already there wins, because it is spread last.
  return { ...sentence, translations: { [language]: text, ...translations }, translation_text: '' }
}

function translatedInto(sentences: readonly TranscriptSentence[], language: string): Set<string> {
  const codes = new Set<string>()
  let isInLanguage = false
  for (const { translations, translation_text } of sentences) {
    for (const code in translations) if (translations[code]) codes.add(code)
    isInLanguage ||= translation_text !== ''
  }
  // One sentence with a text is enough for the present language to count as translated.
  if (language && isInLanguage) codes.add(language)
  return codes
}

export function readLanguages(value: unknown) {
  const options = listOf((row) => {
    const code = jsonString(row, 'code')
    const label = jsonString(row, 'label')
    return code?.trim() && label !== null ? { code, label } : null
  })(value)
  // Of several rows with the same code the first one stays.
  return options.filter(
    ({ code }, index) => options.findIndex((other) => other.code === code) === index,
  )
}

/** Null for an answer without a list. */
export function readTasks(value: unknown): TranslationTask[] | null {
  const { list } = coerceObject(value)
  // An empty list is an answer too: it gives no tasks, not null.
  if (!Array.isArray(list)) return null
  return listOf((row) => {
    const language = jsonString(row, 'language')
    const status = jsonString(row, 'status')
    return language && status !== null ? { language, status } : null
  })(list)
}
