import { latestRun } from '../latestRun'
import {
  addressOf,
  isRecipient,
  namesOf,
  readRecipients,
  targetFor,
  trimLowerCase,
} from './recipients'
import { dataOf, type ShareServices, type ShareSheet } from './shareSheet'
import type { ShareSheetState } from './shareSheetState'
import type { ShareScope } from './shareScope'

/** Shares the record of a sheet with other users. */
export function personSharing(sheet: ShareSheet, state: ShareSheetState, services: ShareServices) {
  const { authorize, denied, online, platform } = services
  const loads = latestRun()
  /** The service may list them a moment late. */
  const sharedWith = new Set<string>()

  async function load() {
    const task = sheet.begin()
    if (!task) return
    sheet.atEnd(() => sharedWith.clear())
    if (!online()) return platform.toast('menu.checkNetworkText')
    const isLatestLoad = loads.start()
    const isLatest = () => isLatestLoad() && task.isCurrent()
    state.recentLoading = true
    try {
      const answer = await services.recent(task.recordId, task.owner.token)
      if (!isLatest()) return
      state.recipients = readRecipients(dataOf(answer), ownNames(task.owner))
      markShared()
    } catch (reason) {
      if (isLatest()) sheet.explain(reason, 'components.convert.shareFailed')
    }
    if (isLatest()) state.recentLoading = false
  }

  function markShared() {
    for (const recipient of state.recipients) {
      recipient.shared ||= namesOf(recipient).some((name) => sharedWith.has(name))
    }
  }

  async function share(person: string, isTyped: boolean) {
    const task = beginSharing()
    if (!task) return
    const { recordId, owner, isCurrent } = task
    if (ownNames(owner).includes(trimLowerCase(person))) {
      return platform.toast('components.convert.cannotShareToSelf')
    }
    if (!online()) return platform.toast('menu.checkNetworkText')

    state.sharing = true
    sheet.showBusy('components.convert.loading')
    try {
      if (await send()) finish()
    } catch (reason) {
      if (isCurrent()) sheet.explain(reason, 'components.convert.shareFailed')
    }
    if (!isCurrent()) return
    state.sharing = false
    sheet.showBusy()

    async function send(): Promise<boolean> {
      if (!(await authorize('send')) || !isCurrent()) return false
      const { mainland, token } = owner
      const answer = await services.send(targetFor(recordId, person, { mainland, isTyped }), token)
      if (!isCurrent() || (answer.code === 403 && (await denied('send')))) return false
      dataOf(answer)
      return isCurrent()
    }

    function finish() {
      sharedWith.add(trimLowerCase(person))
      markShared()
      platform.toast('components.convert.shareSuccess', { icon: 'success' })
      if (isTyped) state.input = ''
      void load()
    }
  }

  /** Undefined while something else goes on. */
  function beginSharing() {
    return state.sharing || state.downloading ? undefined : sheet.begin()
  }

  async function shareInput() {
    if (!beginSharing()) return
    const person = state.input.trim()
    const { mainland } = state
    if (isRecipient(person, mainland)) return share(person, true)
    const kind = mainland ? 'phone' : 'email'
    platform.toast(`components.convert.${person ? invalid[kind] : missing[kind]}`)
  }

  async function shareRecipient(key: string) {
    const recipient = beginSharing() && state.recipients.find((one) => one.key === key)
    const person = recipient && !recipient.shared && addressOf(recipient, state.mainland).trim()
    if (person) await share(person, false)
  }

  return { load, shareInput, shareRecipient }
}

const missing = { phone: 'phoneOrUserIdPlaceholder', email: 'emailOrUserIdPlaceholder' } as const
const invalid = {
  phone: 'validPhoneOrUserIdRequired',
  email: 'validEmailOrUserIdRequired',
} as const

function ownNames({ account, email, phone }: ShareScope): string[] {
  return namesOf({ userId: account, email, phone })
}
