import { openSchema } from '@/platform/opener'
import { isWebAddress } from '@/platform/webAddress'
import { refusalWords } from '../failureText'
import { translate } from '../i18n'
import { jsonField, trimmedString } from '../json'
import type { IconName } from '../pictures/iconImageUrl'
import { apiRequest } from '../request'
import { showAppToast } from '../toast'
import type { ExportDestination } from './appDestinations'

interface AppDescription {
  name: string
  icon: IconName
  /** Steps of paths: to the account at the app, to its documents, and to where those can lie. */
  account: string
  documents: string
  places: string
}

/** The apps to which people send documents, in the order in which they are shown. */
const apps = {
  notion: {
    name: 'Notion',
    icon: 'notion',
    account: 'notion',
    documents: 'notion',
    places: 'pages',
  },
  google: {
    name: 'Google Docs',
    icon: 'googleDocs',
    account: 'google',
    documents: 'google',
    places: 'folders',
  },
  onenote: {
    name: 'OneNote',
    icon: 'onenote',
    account: 'microsoft',
    documents: 'microsoft/onenote',
    places: 'locations',
  },
  dropbox: {
    name: 'Dropbox',
    icon: 'dropbox',
    account: 'dropbox',
    documents: 'dropbox',
    places: 'folders',
  },
} as const satisfies Record<string, AppDescription>

export type ConnectedApp = keyof typeof apps
export const connectedApps: Record<ConnectedApp, AppDescription> = apps
export const connectedAppKeys = Object.keys(apps) as ConnectedApp[]

/** The first step of the paths to the user's account there. */
export const accountPath = (app: ConnectedApp) => `api/${apps[app].account}`

const read = (url: string) => apiRequest({ url, method: 'GET' })

export const fetchIntegrationStatus = (app: ConnectedApp) => read(`${accountPath(app)}/status`)

/** The page on which the user allows it, or why there is none. */
export async function fetchIntegrationAuthUrl(app: ConnectedApp) {
  const answer = await read(`${accountPath(app)}/auth/url?client=app`)
  const url = trimmedString(jsonField(answer.data, 'auth_url'))
  return isWebAddress(url) ? { url, reason: '' } : { url: '', reason: refusalWords(answer) }
}

export const fetchIntegrationDestinations = (app: ConnectedApp) =>
  read(`api/${apps[app].documents}/${apps[app].places}`)

export const fetchIntegrationExportStatus = (app: ConnectedApp, taskId: string) =>
  read(`api/${apps[app].documents}/export/status?task_id=${encodeURIComponent(taskId)}`)

export const submitIntegrationExport = (
  app: ConnectedApp,
  audio_public_id: string,
  content: string,
  place: ExportDestination,
) =>
  apiRequest({
    url: `api/${apps[app].documents}/export/submit`,
    method: 'POST',
    data: { audio_public_id, content, ...fieldsOf[app](place) },
  })

/** Where a document goes, as each app calls it. The root of an account has no name there. */
const fieldsOf: Record<ConnectedApp, (place: ExportDestination) => object> = {
  notion: ({ id, label }) => ({ parent_page_id: id, parent_page_title: label }),
  google: ({ id, label }) => ({ folder_id: id, folder_name: id && label }),
  dropbox: ({ id, label }) => ({ folder_path: id, folder_name: id && label }),
  onenote: ({ id, label, notebookId, notebookName }) => ({
    notebook_id: notebookId,
    notebook_name: notebookName,
    section_id: id,
    section_name: label,
  }),
}

/** The app's own page asks the user there; whoever comes back looks what they answered. */
export function openOAuthInBrowser(url: string) {
  openSchema(url)
  showAppToast({ title: translate('components.convert.oauthOpenInBrowserHint'), duration: 3000 })
}
