import { coerceBoolean, coerceObject, coerceString, jsonField, listOf } from '../json'
import type { ShareTarget } from '../types/sharing'
import type { ShareRecipient } from './shareSheetState'

export const mainlandPhonePattern = /^1[3-9]\d{9}$/
export const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/
export const userIdPattern = /^[a-z\d]{8,10}$/i

/** Addresses are compared without regard to letter case. */
export function trimLowerCase(text: string) {
  return text.trim().toLowerCase()
}

/** The forms under which somebody is known. */
export function namesOf(person: { userId: string; email: string; phone: string }): string[] {
  return [person.userId, person.email, person.phone].map(trimLowerCase).filter(Boolean)
}

/** The people of an answer, each once, without the user, whose own names are given. */
export function readRecipients(data: unknown, ownNames: string[]): ShareRecipient[] {
  const byName = new Map<string, ShareRecipient>()
  const entries = listOf(coerceObject)(jsonField(data, 'list')).map((entry) => ({
    userId: coerceString(entry.user_id),
    email: coerceString(entry.email),
    phone: coerceString(entry.phone),
    name: coerceString(entry.nickname),
    avatar: coerceString(entry.avatar),
    shared: coerceBoolean(entry.is_shared_to_user),
  }))
  for (const entry of entries) {
    const names = namesOf(entry)
    const [key] = names
    if (!key || names.some((name) => ownNames.includes(name))) continue
    const known = names.map((name) => byName.get(name)).find(Boolean)
    const recipient = known ?? { key, ...entry }
    recipient.shared ||= entry.shared
    for (const name of names) byName.set(name, recipient)
  }
  return [...new Set(byName.values())]
}

/** What people may type to name somebody. */
export function isRecipient(text: string, mainland: boolean): boolean {
  return userIdPattern.test(text) || (mainland ? mainlandPhonePattern : emailPattern).test(text)
}

/** Phone numbers count only when the user typed them. */
export function targetFor(
  audio_public_id: string,
  person: string,
  { mainland, isTyped }: { mainland: boolean; isTyped: boolean },
): ShareTarget {
  if (mainland && isTyped && mainlandPhonePattern.test(person)) {
    return { audio_public_id, phone: person }
  }
  const isEmail = !mainland && emailPattern.test(person)
  return isEmail ? { audio_public_id, email: person } : { audio_public_id, user_id: person }
}

/** By what somebody who is known already is named; "" when there is nothing. */
export function addressOf({ email, userId }: ShareRecipient, mainland: boolean): string {
  return mainland ? userId : email || userId
}
