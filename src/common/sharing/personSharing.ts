/*
 * Sends the record of the open sheet to somebody the user types or picks from the recent
 * recipients. shareInput checks typed text and shareRecipient looks up a key; both end in share,
 * which sends the record and, on success, marks the person and reloads the list. Typed text is
 * kept as a draft per record until a typed share succeeds. sharedWith holds the names reached from
 * this sheet, and load merges them into what the service lists.
 */
import { reactive, toRef } from 'vue'
import { dropSavedText, keepDraftText, readDraftText } from '@/store/drafts'
import { spaceIdentity } from '@/store/spaceIdentity'
import { createContentLoad } from '../contentLoad'
import { writeFailure } from '../failureText'
import { lookUp } from '../lookup'
import type { ApiResponse } from '../request'
import { sendInSpace } from '../team/spaceWork'
import {
  addressOf,
  isRecipient,
  namesOf,
  readRecipients,
  targetFor,
  trimLowerCase,
} from './recipients'
import type { ShareServices, ShareSheet } from './shareSheet'
import type { ShareSheetState } from './shareSheetState'
import type { ShareScope } from './shareScope'

/** Shares the record of a sheet with other users. */
export function personSharing(sheet: ShareSheet, state: ShareSheetState, services: ShareServices) {
  const { authorize, denied, online, platform } = services
  const guard = { identity: spaceIdentity, authorize, denied, online }
  /** The service may list them a moment late. */
  const sharedWith = new Set<string>()

  // The refs tie these fields to the sheet's state: what the loader writes here lands in
  // recipients, recentLoading, recentReady and recentError.
  const recent = reactive({
    value: toRef(state, 'recipients'),
    loading: toRef(state, 'recentLoading'),
    ready: toRef(state, 'recentReady'),
    error: toRef(state, 'recentError'),
  })
  const loads = createContentLoad(recent, {
    identity: sheet.identity,
    obstacle: () => (online() ? '' : 'offline'),
    fetch: () => services.recent(state.recordId, services.scope().token),
    read: (data) => readRecipients(data, ownNames(services.scope())),
    content: 'recipient',
  })

  /** Whom the user had begun to name is still there. */
  function open() {
    state.input = readDraftText(namedFor(state.recordId))
    return load()
  }

  function updateInput(text: string) {
    if (!sheet.begin()) return
    state.input = text
    keepDraftText(namedFor(state.recordId), text)
  }

  async function load() {
    if (!sheet.begin()) return
    await loads.load()
    // A fresh list carries only the service's marks; those from sharedWith are added here.
    markShared()
  }

  function markShared() {
    for (const recipient of state.recipients) {
      recipient.shared ||= namesOf(recipient).some((name) => sharedWith.has(name))
    }
  }

  /** Goes on when the user closes the sheet. */
  async function share(person: string, isTyped: boolean) {
    const task = sheet.begin()
    const name = trimLowerCase(person)
    if (!task) return
    // Record and owner are fixed now, because the write may outlast the sheet, and state may then
    // hold another record.
    const { recordId, owner, isCurrent } = task
    if (ownNames(owner).includes(name)) {
      return platform.toast('components.convert.cannotShareToSelf')
    }
    if (!online()) return platform.toast('menu.checkNetworkText')

    state.sharing = true
    // Kept for comparison after the answer: text that the user has changed meanwhile isn't
    // cleared.
    const typed = state.input
    const target = targetFor(recordId, person, { mainland: owner.mainland, isTyped })
    const send = () => {
      // The sheet may have closed before this runs; the record goes out all the same, only without
      // the busy indicator.
      if (isCurrent()) sheet.showBusy('components.convert.loading')
      return services.send(target, owner.token)
    }
    const fetchRecent = () => services.recent(recordId, owner.token)
    // After a lost answer, find can discover that the record arrived: it looks for a recipient of
    // this name who is marked as shared.
    const write = {
      name: `recipient:new:${recordId}:${name}`,
      isNew: true,
      find: lookUp(fetchRecent, (data) =>
        readRecipients(data, []).some((one) => one.shared && namesOf(one).includes(name)),
      ),
    }
    const answer = await sendInSpace('send', send, write, guard)
    tell(answer)
    // Comes before the check of the task, so the draft goes even when the sheet has closed.
    if (answer?.code === 200 && isTyped) dropSavedText(namedFor(recordId), typed)
    if (!isCurrent()) return
    state.sharing = false
    sheet.showBusy()
    if (answer?.code !== 200) return
    sharedWith.add(name)
    sheet.atEnd(() => sharedWith.delete(name))
    markShared()
    if (isTyped && state.input === typed) state.input = ''
    void load()
  }

  /** On whatever page is open by now. */
  function tell(answer: ApiResponse | null) {
    // Null passes both branches, so it brings no toast from here.
    if (answer?.code === 200) {
      platform.toast('components.convert.shareSuccess', { icon: 'success' })
    } else if (answer) {
      platform.toast('components.convert.shareFailed', { words: writeFailure(answer, '') })
    }
  }

  async function shareInput() {
    if (!beginSharing()) return
    const person = state.input.trim()
    const { mainland } = state
    if (isRecipient(person, mainland)) return share(person, true)
    const kind = mainland ? 'phone' : 'email'
    // Empty input asks for a name, other input is called invalid: "x" in the mainland gives
    // validPhoneOrUserIdRequired.
    platform.toast(`components.convert.${person ? invalid[kind] : missing[kind]}`)
  }

  async function shareRecipient(key: string) {
    const recipient = beginSharing() && state.recipients.find((one) => one.key === key)
    // Nothing is sent to somebody marked as shared already, or without an address that counts in
    // this region.
    const person = recipient && !recipient.shared && addressOf(recipient, state.mainland).trim()
    if (person) await share(person, false)
  }

  /** Undefined while a file is on its way out. */
  const beginSharing = () => (state.downloading ? undefined : sheet.begin())

  return { open, load, updateInput, shareInput, shareRecipient }
}

const namedFor = (recordId: string) => ['recipient', recordId]

const missing = { phone: 'phoneOrUserIdPlaceholder', email: 'emailOrUserIdPlaceholder' } as const
const invalid = {
  phone: 'validPhoneOrUserIdRequired',
  email: 'validEmailOrUserIdRequired',
} as const

/**
 * The scope calls the user id account. namesOf drops empty names, so a user without an email isn't
 * matched by an empty one.
 */
function ownNames({ account, email, phone }: ShareScope): string[] {
  return namesOf({ userId: account, email, phone })
}
