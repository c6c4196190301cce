/*
 * Turns the answers of the connected apps into one shape: the state of an account, and the places
 * in it that can take a document. Both parsers pick the app's field names from one table; the list
 * of places then goes through a reader for that app, which builds its entries with `destination`.
 * A refused answer still gives a result, with the words of the refusal in `reason`.
 */
import { refusalWords } from '../failureText'
import {
  coerceObject,
  listOf,
  parseJson,
  trimmedString,
  trimmedStringList,
  type Reader,
} from '../json'
import type { ApiResponse } from '../request'
import type { ConnectedApp } from './connectedApps'

/** Where a document can go in an account at an app. */
export interface ExportDestination {
  /** "" for the root of the account. */
  id: string
  label: string
  subtitle: string
  notebookId: string
  notebookName: string
}

/**
 * `more` is spread last, so it overrides the empty defaults, and even the id or label if it holds
 * them.
 */
export function destination(id: string, label: string, more?: Partial<ExportDestination>) {
  return { id, label, subtitle: '', notebookId: '', notebookName: '', ...more }
}

/** What each app calls the name of the account, the place of the last document, and the list of places. */
const fields: Record<ConnectedApp, { names: string[]; place: string; list: string }> = {
  notion: { names: ['workspace_name'], place: 'default_parent_page_id', list: 'pages' },
  google: {
    names: ['google_name', 'google_email'],
    place: 'default_folder_id',
    list: 'folders',
  },
  onenote: {
    names: ['account_name', 'account_email'],
    place: 'default_section_id',
    list: 'notebooks',
  },
  dropbox: {
    names: ['dropbox_name', 'dropbox_email'],
    place: 'default_folder_path',
    list: 'folders',
  },
}

const isAccepted = ({ code }: ApiResponse) => code === 200 || code === 0
const reasonOf = (answer: ApiResponse) => (isAccepted(answer) ? '' : refusalWords(answer).trim())

export type IntegrationConnectionStatus = ReturnType<typeof parseIntegrationConnection>

export function parseIntegrationConnection(app: ConnectedApp, answer: ApiResponse) {
  const row = coerceObject(answer.data)
  const { names, place } = fields[app]
  const isOk = isAccepted(answer)
  // A status of expired or revoked overrules the flag: `connected` true with revoked gives
  // `isConnected` false.
  const hasEnded = ['expired', 'revoked'].includes(trimmedString(row.status))
  return {
    isOk,
    isConnected: isOk && row.connected === true && !hasEnded,
    accountLabel: names.map((name) => trimmedString(row[name])).find(Boolean) ?? '',
    destinationId: trimmedString(row[place]),
    notebookId: trimmedString(row.default_notebook_id),
    reason: reasonOf(answer),
  }
}

/** Null in place of the list when there is none to read. */
export function parseIntegrationDestinations(app: ConnectedApp, answer: ApiResponse) {
  const list = coerceObject(answer.data)[fields[app].list]
  // Null means refused or unreadable, while an empty array means that a list was read but had no
  // places. `flat` is for OneNote, whose reader gives an array for each notebook.
  const places = isAccepted(answer) && Array.isArray(list) ? readers[app](list).flat() : null
  // Drops places without an id and keeps the first of those that share one: the ids a, '', a, b
  // leave a, b.
  const destinations = places?.filter(
    ({ id }, at) => id && places.findIndex((other) => other.id === id) === at,
  )
  return { destinations: destinations ?? null, reason: reasonOf(answer) }
}

const readFolder = (row: unknown) => {
  // `path` steps in only when `id` is null or undefined; an empty id stays empty.
  const { id, path, name } = coerceObject(row)
  return destination(trimmedString(id ?? path), trimmedString(name))
}

const readPage = (row: unknown) => {
  const { id, title, breadcrumb } = coerceObject(row)
  const label = trimmedString(title)
  return destination(trimmedString(id), label, {
    subtitle: formatNotionBreadcrumb(trimmedString(breadcrumb), label),
  })
}

/** A document goes into a section of a notebook. */
const readNotebook = (row: unknown) => {
  const { id, display_name, sections } = coerceObject(row)
  const notebook = { notebookId: trimmedString(id), notebookName: trimmedString(display_name) }
  if (!notebook.notebookId) return null
  return listOf((section) => {
    const { id: sectionId, display_name: name } = coerceObject(section)
    const more = { subtitle: notebook.notebookName, ...notebook }
    return destination(trimmedString(sectionId), trimmedString(name), more)
  })(sections)
}

const readers: Record<ConnectedApp, Reader<(ExportDestination | ExportDestination[])[]>> = {
  notion: listOf(readPage),
  google: listOf(readFolder),
  onenote: listOf(readNotebook),
  dropbox: listOf(readFolder),
}

/** The way to a page, its own title last; "" for a page at the top. */
function formatNotionBreadcrumb(breadcrumb: string, title: string): string {
  const listed = trimmedStringList(parseJson(breadcrumb))
  // A breadcrumb that is no JSON list is cut at >, / or \: 'Work / Plans' with the title Notes
  // becomes Work>Plans>Notes.
  const parts = listed.length ? listed : breadcrumb.split(/\s*[>/\\]\s*/).filter(Boolean)
  if (title && parts.at(-1) !== title) parts.push(title)
  const way = parts.join('>')
  // With the title alone in it, the way says nothing beyond the label, so it is dropped.
  return way === title ? '' : way
}
