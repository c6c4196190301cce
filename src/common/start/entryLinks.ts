import type { Region } from '@/config/hosts'
import { decodedPart } from '@/platform/webAddress'

/** What a link from outside asks the app to do. */
export type Entry =
  | { kind: 'team-join'; token: string; region: Region | '' }
  | { kind: 'widget'; action: WidgetAction }
  | { kind: 'share'; id: string }

export type WidgetAction = 'record' | 'import'

/** Anybody can make such a link. Nothing comes out of it but what one of the forms allows. */
export function readEntryLink(url: string): Entry | undefined {
  const [, form, rest = ''] = /^vxapp:\/\/(team-join|widget|share)\/(.*)$/.exec(url) ?? []
  if (form === 'team-join') return readTeamJoin(rest)
  if (form === 'widget') return readWidget(rest)
  return form === 'share' ? readShare(rest) : undefined
}

function readTeamJoin(rest: string): Entry | undefined {
  const [, encoded = '', region = ''] =
    /^([^/?#]+)(?:\?region=(mainland|international))?$/.exec(rest) ?? []
  const token = decodedPart(encoded)
  const isToken = token.length > 0 && token.length <= 2048 && !/[\s\p{Cc}]/u.test(token)
  return isToken ? { kind: 'team-join', token, region: region as Region | '' } : undefined
}

function readWidget(action: string): Entry | undefined {
  return action === 'record' || action === 'import' ? { kind: 'widget', action } : undefined
}

/** Whatever follows the id, such as a language, is for the web page of the same address. */
function readShare(rest: string): Entry | undefined {
  const [id = ''] = rest.split(/[/?#]/, 1)
  return isRecordId(id) ? { kind: 'share', id } : undefined
}

/** The ids that the service gives records and shares. No other may come in from outside. */
export function isRecordId(text: string): boolean {
  return /^[\w-]+$/.test(text)
}
