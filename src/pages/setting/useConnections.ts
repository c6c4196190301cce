/*
 * Loads the user's connections to external apps and starts or ends single ones. Loading fills one
 * reactive state, from which the shown list is derived. Connecting fetches an authorisation
 * address and opens it in the browser, with at most one attempt current at a time. Disconnecting
 * asks first, then marks the app as disconnected in that state and loads again, so the result
 * shows even if that load fails.
 */
import { computed, reactive } from 'vue'
import { createContentLoad, freshContent } from '@/common/contentLoad'
import {
  connectedApps,
  fetchIntegrationAuthUrl,
  openOAuthInBrowser,
  type ConnectedApp,
} from '@/common/export/connectedApps'
import {
  disconnectProvider,
  fetchConnections,
  noConnections,
  readConnections,
  type IntegrationConnection,
} from '@/common/export/connections'
import { failureText, refusalWords, writeFailure } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { showAppToast } from '@/common/toast'
import { useRetryOnline } from '@/hooks/useRetryOnline'
import { onPageUnload } from '@/platform/pages/pageLife'
import { showDialog } from '@/platform/surfaces/dialog'
import { hideLoading, showCancellable, showLoading } from '@/platform/surfaces/loading'
import { loginIdentity } from '@/store/spaceIdentity'

/** The user's accounts at the apps that take documents. */
export function useConnections() {
  const state = reactive(freshContent<IntegrationConnection[]>([]))
  // Kept beside the state because loads.load() only tells whether it succeeded. Each load clears
  // it, so that the toast never repeats the words of an earlier refusal.
  let refusal = ''
  const loads = createContentLoad(state, {
    identity: loginIdentity,
    content: 'connection',
    async fetch() {
      const answer = await fetchConnections()
      refusal = refusalWords(answer)
      return answer
    },
    read: readConnections,
  })
  useRetryOnline(state, load)

  async function load() {
    refusal = ''
    // A load that did not succeed but left no error in the state stays silent.
    if (!(await loads.load()) && state.error) {
      showAppToast({ title: refusal || translate('settingIntegration.loadFailed') })
    }
  }

  /** Also those of which nothing is known can be connected. */
  const connections = computed(() =>
    state.value.length || !state.ready ? state.value : noConnections,
  )

  const attempts = latestRun(loginIdentity)
  // Points to the sign of the latest attempt, also after that sign is gone, so it is called again
  // on the next connect or when the page unloads.
  let hideSign = () => {}

  // A new attempt ends the one before, whichever app that was for.
  async function connect(app: ConnectedApp) {
    cancelConnecting()
    const isCurrent = attempts.start()
    hideSign = showCancellable(translate('settingIntegration.connecting'), cancelConnecting)
    const { url, reason } = await fetchIntegrationAuthUrl(app)
    // An attempt that was cancelled or replaced stops here, before hideSign: by now that may
    // belong to a newer attempt, whose sign would vanish.
    if (!isCurrent()) return
    hideSign()
    if (url) openOAuthInBrowser(url)
    else showAppToast({ title: reason || translate('login.phoneBinding.requestFailed') })
  }

  function cancelConnecting() {
    attempts.cancel()
    hideSign()
  }
  onPageUnload(cancelConnecting)

  // Apps whose disconnect request is under way. Different apps can be disconnected side by side.
  const ending = new Set<ConnectedApp>()

  async function disconnect(app: ConnectedApp) {
    const provider = connectedApps[app].name
    const { closed } = showDialog({
      title: translate('settingIntegration.disconnectConfirmTitle'),
      content: translate('settingIntegration.disconnectConfirmContent', { provider }),
      cancelText: translate('app.cancelText'),
      confirmText: translate('settingIntegration.disconnect'),
    })
    // Tested after the dialog closes, not before it opens: if two dialogs for the same app are
    // both confirmed, the second finds the first request running and sends none.
    if ((await closed) !== 'confirm' || ending.has(app)) return
    ending.add(app)
    showLoading({ title: translate('settingIntegration.disconnecting') })
    const answer = await disconnectProvider(app)
    hideLoading()
    ending.delete(app)
    // Without an answer there is neither a change nor a toast, only the loading sign is taken
    // away.
    if (!answer) return
    const isDone = answer.code === 200
    // The service may be silent by the time that it is asked.
    if (isDone) {
      const ended = { connected: false, status: '' }
      state.value = state.value.map((one) => (one.provider === app ? { ...one, ...ended } : one))
    }
    showAppToast({
      title: isDone
        ? translate('settingIntegration.disconnectSuccess')
        : writeFailure(answer, failureText(answer)),
    })
    if (isDone) await load()
  }

  return { state, connections, load, connect, disconnect }
}
