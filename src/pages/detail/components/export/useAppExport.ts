/*
 * Leads a document from a record to an account at another app: it checks the connection, lists the
 * places there, sends the document and follows the task to its end. Loading, connecting and
 * sending each start a run in `runs`, and after a wait they ask whether that run still counts
 * before they touch `state`. `connect` leaves for the browser and `resumeAfterOAuth` takes up the
 * same run on return. A submission outlives its sheet: it still reports failures after `close`,
 * but no success.
 */
import { reactive } from 'vue'
import {
  destination,
  parseIntegrationConnection,
  parseIntegrationDestinations,
  type ExportDestination,
  type IntegrationConnectionStatus,
} from '@/common/export/appDestinations'
import {
  fetchIntegrationAuthUrl,
  fetchIntegrationDestinations,
  fetchIntegrationExportStatus,
  fetchIntegrationStatus,
  openOAuthInBrowser,
  submitIntegrationExport,
  type ConnectedApp,
} from '@/common/export/connectedApps'
import { followExport, hasFailed, publicTask, readExportReply } from '@/common/export/exportTasks'
import { translate } from '@/common/i18n'
import type { ExportCopy } from '@/common/i18n/exportSheetTexts'
import { latestRun } from '@/common/latestRun'
import type { ApiResponse } from '@/common/request'
import { sendInSpace } from '@/common/team/spaceWork'
import { trackClick } from '@/common/tracking/tracking'
import { whenReachable } from '@/common/whenReachable'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { sleep } from '@/platform/sleep'
import { spaceIdentity } from '@/store/spaceIdentity'

interface AppExportState {
  visible: boolean
  provider: ConnectedApp
  /**
   * `need_auth` offers to connect the account, also after an attempt that failed. `error` means
   * that loading failed, and is the phase that is retried once the network is back.
   */
  phase: 'loading' | 'need_auth' | 'ready' | 'submitting' | 'error'
  accountLabel: string
  destinations: ExportDestination[]
  /** -1 for none. */
  selectedIndex: number
  error: string
  /** The user is being led to the app, or has just come back from there. */
  connecting: boolean
}

/**
 * A new object for each opening, so nothing of the account shown before, such as its places or its
 * name, is left under another provider.
 */
const freshState = (provider: ConnectedApp): AppExportState => ({
  visible: false,
  provider,
  phase: 'loading',
  accountLabel: '',
  destinations: [],
  selectedIndex: -1,
  error: '',
  connecting: false,
})

/** People come back from the browser a moment before the service knows what they allowed. */
const checks = { count: 10, interval: 1500 }

/** Sends a part of a record to an account at another app, which its owner connects first. */
export function useAppExport(copy: () => ExportCopy, notify: (text: string) => void) {
  const state = reactive(freshState('notion'))
  const runs = latestRun(spaceIdentity)
  // What is to be sent. `open` sets it and `send` reads it; the sheet itself doesn't show it, so
  // it lies outside `state`.
  let order = { recordId: '', content: '' }
  /** The browser was opened to connect the account, for this run. */
  let isAwaited: (() => boolean) | undefined

  // Without a network, the offline text takes the place of any reason, since that is what the user
  // can do something about.
  function fail(reason: string, phase: AppExportState['phase'] = 'error') {
    Object.assign(state, { phase, error: isConnected() ? reason : copy().offline })
    notify(state.error)
  }

  async function open(provider: ConnectedApp, recordId: string, content: string) {
    order = { recordId, content }
    Object.assign(state, freshState(provider), { visible: true })
    await load()
  }

  /** What it shows stays until the sheet is gone. */
  function close() {
    // Cancelled first, so an answer still on its way finds its run over and leaves the closed
    // sheet alone.
    runs.cancel()
    isAwaited = undefined
    Object.assign(state, { visible: false, connecting: false })
  }

  async function load() {
    const isCurrent = runs.start()
    Object.assign(state, { phase: 'loading', error: '' })
    const connection = await fetchConnection()
    if (isCurrent()) await showConnection(connection, isCurrent)
  }

  const fetchConnection = async () =>
    parseIntegrationConnection(state.provider, await fetchIntegrationStatus(state.provider))

  // Shared by `load` and `resumeAfterOAuth`, which have checked their run just before. It waits
  // once more itself, for the destinations, and so has to check again.
  async function showConnection(connection: IntegrationConnectionStatus, isCurrent: () => boolean) {
    const { provider } = state
    if (!connection.isOk) return fail(connection.reason || loadFailed(provider))
    if (!connection.isConnected) {
      state.phase = 'need_auth'
      return
    }
    state.accountLabel = connection.accountLabel
    const answer = await fetchIntegrationDestinations(provider)
    if (!isCurrent()) return
    const { destinations, reason } = parseIntegrationDestinations(provider, answer)
    const root = rootOf(provider)
    if (!destinations) {
      const failure = reason || loadFailed(provider)
      // With no root to fall back on, or no network, there is nowhere to send to, and loading ends
      // in `error`.
      if (!root || !isConnected()) return fail(failure)
      // Without its folders, the account still takes documents.
      notify(failure)
    }
    // The root comes first: with two folders the list is root, first, second, so index 0 is the
    // root.
    const places = [...(root ? [root] : []), ...(destinations ?? [])]
    const { destinationId, notebookId } = connection
    // Looks for the place named by the connection. The notebook is compared only when the
    // connection names one.
    const last = places.findIndex(
      (place) => place.id === destinationId && (!notebookId || place.notebookId === notebookId),
    )
    // When the named place isn't listed, the first one is taken. With an empty list it stays -1,
    // and `submit` then finds no place and stops.
    const selectedIndex = last < 0 && places.length ? 0 : last
    Object.assign(state, { destinations: places, selectedIndex, phase: 'ready' })
  }

  function retry() {
    if (isIdle()) void load()
  }

  whenReachable(() => state.phase === 'error' && retry())

  // `loading` counts as idle, so a retry or a connect may overtake a load, whose answer is then
  // dropped.
  const isIdle = () => state.visible && !state.connecting && state.phase !== 'submitting'

  async function connect() {
    if (!isIdle()) return
    const { provider } = state
    const isCurrent = runs.start()
    Object.assign(state, { phase: 'need_auth', error: '', connecting: true })
    const { url, reason } = await fetchIntegrationAuthUrl(provider)
    if (!isCurrent()) return
    state.connecting = false
    if (!url) return fail(reason || sendFailed(provider), 'need_auth')
    // This run goes on after `connect` has ended. It is noted before the browser opens, as the
    // user may be away from then on.
    isAwaited = isCurrent
    openOAuthInBrowser(url)
  }

  /** The user is back, perhaps from the browser in which they connected their account. */
  async function resumeAfterOAuth() {
    // Taken and cleared in one go, so one trip to the browser is resumed once. Returning to the
    // app for other reasons finds nothing here and changes nothing.
    const isCurrent = isAwaited
    isAwaited = undefined
    if (!isCurrent?.()) return
    Object.assign(state, { phase: 'loading', connecting: true })
    let connection = await fetchConnection()
    // Counting starts at 1 because one check is already done: ten checks with nine pauses, 13.5
    // seconds besides the requests themselves. A connection, or a check that fails, ends it early.
    for (let check = 1; check < checks.count && isWaitedFor(connection); check++) {
      await sleep(checks.interval)
      if (!isCurrent()) return
      connection = await fetchConnection()
    }
    if (!isCurrent()) return
    await showConnection(connection, isCurrent)
    // If another run has taken over, `connecting` may be its own by now and must not be reset.
    if (isCurrent()) state.connecting = false
  }

  function selectDestination(id: string) {
    const index = state.destinations.findIndex((place) => place.id === id)
    if (isIdle() && state.phase === 'ready' && index >= 0) state.selectedIndex = index
  }

  /** Once it is sent off, it goes its way without the sheet; what went wrong is told all the same. */
  async function submit() {
    const place = state.destinations[state.selectedIndex]
    if (!isIdle() || state.phase !== 'ready' || !place) return
    const { provider } = state
    // Unlike elsewhere, a run that is over doesn't stop the work here; it only decides whether the
    // sheet may still be changed.
    const isShown = runs.start()
    Object.assign(state, { phase: 'submitting', error: '' })
    const reply = await send(provider, place)
    const isSent = reply?.status === 'success'
    if (isShown()) {
      state.phase = 'ready'
      if (isSent) {
        notify(translate(`components.convert.${provider}ExportSuccess`))
        close()
      }
    }
    if (!reply || isSent) return
    // A known failure is told with its reason. When the outcome is unknown, the user hears that it
    // may still arrive, so they don't send it twice without need.
    notify(hasFailed(reply) ? reply.reason || sendFailed(provider) : copy().mayArrive)
    if (isShown()) await lookForAccess(isShown)
  }

  /** Its user may have withdrawn at the app what they had allowed there. */
  async function lookForAccess(isShown: () => boolean) {
    const connection = await fetchConnection()
    // Only a clear answer that the account isn't connected leads back to connecting; a failed
    // question leaves the sheet ready for another try.
    if (isShown() && connection.isOk && !connection.isConnected) state.phase = 'need_auth'
  }

  /** How it ended; null when the user is elsewhere or knows already why nothing was sent. */
  async function send(provider: ConnectedApp, place: ExportDestination) {
    // Read before the first wait, since opening the sheet for another record replaces `order`
    // while this one is being sent.
    const { recordId, content } = order
    const owner = spaceIdentity()
    const { name, page_model } = submissions[provider]
    trackClick(name, { page_model })
    const answer = await sendInSpace(
      'export',
      () => submitIntegrationExport(provider, recordId, content, place),
      { name: `${provider}:new:${recordId}:${place.id}:${content}`, isNew: true },
    )
    return answer && follow(provider, answer, () => owner === spaceIdentity())
  }

  return { state, open, close, retry, connect, resumeAfterOAuth, selectDestination, submit }
}

export type AppExport = ReturnType<typeof useAppExport>

/**
 * A refused submission, or one without a task to ask about, is itself the outcome. Otherwise the
 * status is asked for as long as the same user is there.
 */
async function follow(provider: ConnectedApp, answer: ApiResponse, isSameUser: () => boolean) {
  const reply = readExportReply(answer)
  const task = publicTask(answer.data)
  if (!reply.isOk || !task) return reply
  return followExport(() => fetchIntegrationExportStatus(provider, task), isSameUser)
}

/**
 * Only a clear "not yet" is worth another check; a failed question is shown as it is.
 */
const isWaitedFor = ({ isOk, isConnected: isThere }: IntegrationConnectionStatus) =>
  isOk && !isThere

const sendFailed = (provider: ConnectedApp) =>
  translate(`components.convert.${provider}ExportFailed`)

function loadFailed(provider: ConnectedApp): string {
  // Only these two are given words for failed loading; the others use those for failed sending.
  const hasWords = provider === 'notion' || provider === 'onenote'
  return hasWords ? translate(`components.convert.${provider}LoadFailed`) : sendFailed(provider)
}

/** Some accounts also take documents that lie in no folder. */
function rootOf(provider: ConnectedApp): ExportDestination | undefined {
  if (provider === 'google')
    return destination('', translate('components.convert.googleMyDriveRoot'))
  if (provider === 'dropbox') return destination('', translate('components.convert.dropboxAppRoot'))
  return undefined
}

/**
 * Names and numbers that go to click tracking. The type demands an entry for each app, so a new
 * one can't be forgotten.
 */
const submissions: Record<ConnectedApp, { name: string; page_model: number }> = {
  notion: { name: 'Notion送出', page_model: 1333 },
  google: { name: 'Google送出', page_model: 1337 },
  onenote: { name: 'OneNote送出', page_model: 1334 },
  dropbox: { name: 'DropBox送出', page_model: 1338 },
}
