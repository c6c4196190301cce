import { reactive } from 'vue'
import { confirmOverwrite } from '@/common/confirmOverwrite'
import { translate } from '@/common/i18n'
import { coerceObject, coerceString, isJsonObject, jsonField } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { showAppToast } from '@/common/toast'
import { sleep } from '@/platform/sleep'
import { readStorage, removeStorage, storageKeys, writeStorage } from '@/platform/storage'
import { userInfo } from './userInfo'
import { newestTeamId, teamSession } from './workspaceSession'

/** What the user writes, such as ["comment", "aud_1"]. */
export type DraftPlace = readonly string[]

/** A new thing has no id yet: its space tells it from those of others. */
export const newInSpace = (kind: string, ...more: string[]): DraftPlace => [
  `new ${kind}`,
  teamSession.teamId,
  ...more,
]

/** The account has ended. */
export function forgetDrafts(userId: string) {
  const start = `draft:[${JSON.stringify(userId)},`
  for (const key of storageKeys()) if (key.startsWith(start)) removeStorage(key)
}

/** By the names of the fields. */
type Texts<Field extends string> = Readonly<Record<Field, string>>

/** What a user writes at a place: kept until it is saved, cancelled or deleted. */
export interface Draft<Field extends string = string> {
  /** What they go on from. */
  texts: Texts<Field>
  /** What they had begun with: somebody else may have changed it since. */
  begun: Texts<Field>
  isRestored: boolean
  keep: (texts: Texts<Field>) => void
  drop: () => void
  /**
   * Runs at once, or after the user was shown what somebody else wrote there and wants it replaced.
   * Settles when it has run, or won't.
   */
  whenSure: (run: () => void) => Promise<void>
}

/**
 * Reads what the service has there by now, and shows it as long as that `isAwaited`: later, it may be
 * older than what was saved. It may reject or give nothing when that can't be read.
 */
export type Look<Field extends string = string> = (
  isAwaited: () => boolean,
) => Promise<Texts<Field> | undefined>

/** In ms. A slow network keeps nobody from saving: then what the page showed counts. */
const longestLook = 3000

/** Keyboards end a word with a blank, which the service leaves out. */
const isSameText = (one: string, other: string) => one.trim() === other.trim()

/** Another one for another user. That of a team stays the same when the team gets another ID. */
export function draftKey([kind = '', ...place]: DraftPlace, user = userInfo.user_id): string {
  const [team = '', ...more] = place
  const now = isNew(kind) && team ? [newestTeamId(team), ...more] : place
  return `draft:${JSON.stringify([user, kind, ...now])}`
}

const isNew = (kind: string) => kind.startsWith('new ')

/** To be called before the team goes by its new ID. */
export function moveTeamDrafts(from: string, to: string) {
  for (const key of storageKeys().filter((one) => one.startsWith('draft:'))) {
    const [user, kind, team, ...more]: string[] = JSON.parse(key.slice('draft:'.length))
    if (!kind || !isNew(kind) || team !== from) continue
    writeStorage(`draft:${JSON.stringify([user, kind, to, ...more])}`, readStorage(key))
    removeStorage(key)
  }
}

/** `now` is what stands there. With `look`, it is read again before it is replaced. */
export function openDraft<Field extends string>(
  place: DraftPlace,
  now: Texts<Field>,
  look?: Look<Field>,
): Draft<Field> {
  const user = userInfo.user_id
  const key = () => draftKey(place, user)
  const fields = Object.keys(now) as Field[]
  const isSame = (one: Texts<Field>, other: Texts<Field>) =>
    fields.every((field) => isSameText(one[field], other[field]))
  const kept = readStorage(key())
  const read = (part: 'texts' | 'begun') => {
    const texts = jsonField(kept, part)
    const entries = fields.map((field) => [field, coerceString(jsonField(texts, field))])
    return Object.fromEntries(entries) as Record<Field, string>
  }
  const drop = () => removeStorage(key())

  // What stands there by now had arrived, although nobody could say so.
  const isRestored = isJsonObject(kept) && !isSame(read('texts'), now)
  if (isJsonObject(kept) && !isRestored) drop()
  const begun = isRestored ? read('begun') : now
  let current = isRestored ? read('texts') : now
  /** What the user has seen there or sent: that may have arrived although no answer came. */
  const known = [begun]
  const looks = latestRun()
  const isTheirs = (field: Field) =>
    ![...known, current].some((texts) => isSameText(texts[field], now[field]))

  return {
    texts: current,
    begun,
    isRestored,
    keep(texts) {
      current = texts
      if (isSame(texts, now)) drop()
      else writeStorage(key(), { begun, texts })
    },
    drop,
    async whenSure(run) {
      // Others write on while the user thinks.
      for (;;) {
        if (look) {
          const found = look(looks.start()).catch(() => {})
          now = (await Promise.race([found, sleep(longestLook)])) ?? now
          looks.cancel()
        }
        const theirs = fields.filter(isTheirs)
        if (!theirs.length) break
        if (!(await confirmOverwrite(theirs.map((field) => now[field]).join('\n')))) return
        known.push(now)
      }
      known.push(current)
      run()
    },
  }
}

/** For a sheet that opens: its user hears why it holds another text than the page. */
export function resumeDraft<Field extends string>(
  place: DraftPlace,
  now: Texts<Field>,
  look?: Look<Field>,
) {
  const draft = openDraft(place, now, look)
  if (draft.isRestored) showAppToast({ title: translate('editPage.restored') })
  return draft
}

/** For a field that begins empty. */
export const readDraftText = (place: DraftPlace) => openDraft(place, { text: '' }).texts.text

export function keepDraftText(place: DraftPlace, text: string) {
  const key = draftKey(place)
  if (text) writeStorage(key, { begun: { text: '' }, texts: { text } })
  else removeStorage(key)
}

/** It has been saved. Whoever has written on since keeps that. */
export function dropSavedText(place: DraftPlace, text: string) {
  if (readDraftText(place) === text) keepDraftText(place, '')
}

/** What it belongs to has become something else. */
export function moveDraftText(from: DraftPlace, to: DraftPlace) {
  const text = readDraftText(from)
  keepDraftText(from, '')
  if (text && !readDraftText(to)) keepDraftText(to, text)
}

/** The keys of texts that are on their way. */
const leaving = reactive(new Set<string>())

/** What is written there has gone out, perhaps from a page that has closed meanwhile. */
export const isBeingSaved = (place: DraftPlace): boolean => leaving.has(draftKey(place))

/**
 * For the answer to a text that goes out. Once it is saved it is no draft any more, also when its page
 * has closed meanwhile, unless the user has written on.
 */
export function droppingSaved(
  place: DraftPlace,
  text: string,
  done: (isSaved: boolean) => void = () => {},
): (isSaved: boolean) => void {
  const key = draftKey(place)
  leaving.add(key)
  return (isSaved) => {
    const kept = jsonField(jsonField(readStorage(key), 'texts'), 'text')
    if (isSaved && kept === text) removeStorage(key)
    leaving.delete(key)
    done(isSaved)
  }
}

/** What was written before signing in is for whoever signs in to go on with it. */
export function adoptDraftText(place: DraftPlace) {
  const key = draftKey(place, '')
  const written = readStorage(key)
  if (!userInfo.user_id || !written) return
  removeStorage(key)
  if (!readDraftText(place)) writeStorage(draftKey(place), written)
}

/** Earlier versions kept one card that was edited, the latest, under a key of its own. */
export function adoptOldCardDraft() {
  const oldKey = 'card_editor_draft'
  const { place, begun, text } = coerceObject(readStorage(oldKey))
  if (typeof place !== 'string') return
  const [user, ...card]: string[] = JSON.parse(place)
  const key = draftKey(['card', ...card], user)
  if (!readStorage(key)) writeStorage(key, { begun: { text: begun }, texts: { text } })
  removeStorage(oldKey)
}
