/*
 * Lets the phone connect an account to outside apps and export documents of a recording to them.
 * One set of routes is registered per app, and a table of dialects supplies the differing paths,
 * field names and lists of places. The phone gets an address for allowing access, lists the
 * places, submits an export and then asks for its status. Submitting and asking both go through
 * taskAnswer, so their answers have the same shape.
 */
import { textIn, type Text } from '../../src/texts.ts'
import { api } from '../api.ts'
import { accessEnded, deliver } from '../data/appDocuments.ts'
import {
  connectedApps,
  connectionOf,
  disconnect,
  isPlace,
  personAt,
  placesIn,
  type ConnectedApp,
  type Place,
} from '../data/connectedApps.ts'
import { readExportContent } from '../data/exportContent.ts'
import { isReady } from '../data/exportedDocument.ts'
import { nothingThere } from '../data/exportedFiles.ts'
import { exportStatus, exportTasks, orderExport, type ExportTask } from '../data/exportTasks.ts'
import { ownRecord } from '../data/shares.ts'
import { makeTicket } from '../data/tickets.ts'
import type { Visit } from '../hosts.ts'
import { texts } from '../json.ts'
import { localeOf } from '../locale.ts'
import { refuse, refusals } from '../refusals.ts'

/** How each app is called in paths, and what its fields are called. */
const dialects: Record<ConnectedApp, Dialect> = {
  notion: {
    account: 'notion',
    documents: 'notion',
    places: 'pages',
    place: 'parent_page_id',
    name: 'workspace_name',
    email: '',
    // The breadcrumb is a JSON array inside a string, for example "[\"Team\",\"Notes\"]", so the
    // app has to parse it a second time.
    list: (places, read) => ({
      pages: places.map(({ id, name, parent }) => ({
        id,
        title: read(name),
        breadcrumb: JSON.stringify([read(parent.name), read(name)]),
      })),
    }),
  },
  google: {
    account: 'google',
    documents: 'google',
    places: 'folders',
    place: 'folder_id',
    name: 'google_name',
    email: 'google_email',
    list: (places, read) => ({
      folders: places.map(({ id, name }) => ({ id, name: read(name) })),
    }),
  },
  onenote: {
    account: 'microsoft',
    documents: 'microsoft/onenote',
    places: 'locations',
    place: 'section_id',
    name: 'account_name',
    email: 'account_email',
    // Places are grouped by their parent, compared as an object and not by id, so sections of one
    // notebook must share the same parent object. Three places with the parents A, A and B give
    // two notebooks, with two sections and one.
    list: (places, read) => ({
      notebooks: [...new Set(places.map(({ parent }) => parent))].map((notebook) => ({
        id: notebook.id,
        display_name: read(notebook.name),
        sections: places
          .filter(({ parent }) => parent === notebook)
          .map(({ id, name }) => ({ id, display_name: read(name) })),
      })),
    }),
  },
  dropbox: {
    account: 'dropbox',
    documents: 'dropbox',
    places: 'folders',
    place: 'folder_path',
    name: 'dropbox_name',
    email: 'dropbox_email',
    // Here the id of a place is handed out as its path, and it comes back as folder_path when an
    // export is submitted.
    list: (places, read) => ({
      folders: places.map(({ id, name }) => ({ path: id, name: read(name) })),
    }),
  },
}

/**
 * The fields account, documents and places are parts of paths; place, name and email are names of
 * fields in requests and answers. The first two are separate because OneNote's account sits under
 * 'microsoft' but its documents under 'microsoft/onenote'.
 */
interface Dialect {
  account: string
  documents: string
  places: string
  place: string
  name: string
  email: string
  list(places: Place[], read: (text: Text) => string): object
}

api.get('/api/connections', ({ world, asker }) => ({
  connections: connectedApps.map((app) => {
    // Every app is listed, also one without a connection, which then has an empty name and e-mail.
    // A status other than 'active' counts as not connected.
    const { status, connection } = connectionOf(world, asker.account.id, app)
    const { name, email } = connection ? personAt(world, connection) : { name: '', email: '' }
    return {
      provider: app,
      connected: status === 'active',
      status,
      account_name: name,
      account_email: email,
      account_avatar_url: '',
    }
  }),
}))

// The app is fixed for each turn of the loop, so its handlers answer for that app alone.
for (const app of connectedApps) {
  const dialect = dialects[app]

  api.get(`/api/${dialect.account}/status`, ({ world, asker }) => {
    const { status, connection } = connectionOf(world, asker.account.id, app)
    if (!connection) return { connected: false, status }
    const { name, email } = personAt(world, connection)
    const { lastPlace } = connection
    // The default notebook is not stored: it is the parent of the place last used, and stays
    // undefined when that place is not among the current ones.
    const notebook = placesIn(world, connection).find(({ id }) => id === lastPlace)?.parent.id
    // Spreading an empty string or false adds nothing. A dialect without a name for the e-mail
    // thus gets no such field, and default_notebook_id appears for OneNote alone.
    return {
      connected: true,
      status,
      [dialect.name]: name,
      ...(dialect.email && { [dialect.email]: email }),
      [`default_${dialect.place}`]: lastPlace,
      ...(app === 'onenote' && { default_notebook_id: notebook ?? '' }),
    }
  })

  /** The app opens this address in a browser, where its user says whether they want that. */
  api.get(`/api/${dialect.account}/auth/url`, ({ world, asker, addressOf }) => {
    // The ticket carries the account's id to the page, which needs no login of its own. Its
    // purpose names the app, so the code cannot allow another one.
    const code = makeTicket(world, `allow-${app}`, asker.account.id)
    return { auth_url: `${addressOf('vendors')}/apps/${app}/allow/${code}` }
  })

  api.post(`/api/${dialect.account}/disconnect`, ({ world, asker }) => {
    disconnect(world, asker.account.id, app)
  })

  api.get(`/api/${dialect.documents}/${dialect.places}`, ({ world, asker, incoming }) => {
    const { connection } = connectionOf(world, asker.account.id, app)
    const locale = localeOf(incoming)
    if (!connection) return refuse(400, accessEnded)
    // Places have names in several languages; the dialect receives a reader that picks the
    // asker's.
    return dialect.list(placesIn(world, connection), (text) => textIn(locale, text))
  })

  /** The app asks with the token of the account, also for a recording of a team. */
  api.post(`/api/${dialect.documents}/export/submit`, (request) => {
    const { world, asker, body } = request
    const { audio_public_id: id, content: text } = texts(body, 'audio_public_id', 'content')
    // The record is looked up by account and not by the space of the token, so that a team's
    // recording is found too.
    const record = ownRecord(world, asker.account.id, id)
    if (!record) return refusals.notFound
    const { connection } = connectionOf(world, asker.account.id, app)
    if (!connection) return refuse(400, accessEnded)
    const content = readExportContent(text)
    const place = body[dialect.place]
    // The body comes from outside, so the place is first checked to be a string and then to exist
    // in the connected account.
    if (!content || typeof place !== 'string' || !isPlace(world, connection, place)) {
      return refusals.invalid
    }
    // The content is a known kind here but may not be there yet for this record, which gets a
    // message of its own.
    if (!isReady(world, record, content)) return refuse(400, nothingThere)
    const { owner, isNew } = connection
    // The task keeps the app account as it was when ordered. Connecting a different one later does
    // not redirect an export under way.
    const order = {
      account: owner,
      record: id,
      content,
      target: { app: { owner, app, isNew }, place },
    }
    return taskAnswer(request, orderExport(world, order, deliveryBy(request)))
  })

  api.get(`/api/${dialect.documents}/export/status`, (request) => {
    const task = exportTasks(request.world).get(request.query.task_id ?? '')
    const isOwn = task?.account === request.asker.account.id
    // The task must belong to the asker, be meant for an app and be meant for this app. A Google
    // task asked for under Dropbox's path is not found, just like a stranger's.
    if (!isOwn || !('app' in task.target) || task.target.app.app !== app) return refusals.notFound
    return taskAnswer(request, task)
  })
}

function taskAnswer(visit: Visit, task: ExportTask) {
  // The delivery is handed over with each question about the status as well, built from the visit
  // at hand.
  const { status, problem } = exportStatus(visit.world, task, deliveryBy(visit))
  // The problem is kept in all languages and put into the asker's only now; without one the
  // message is empty.
  const error_msg = problem ? textIn(localeOf(visit.incoming), problem) : ''
  return { task_public_id: task.id, status, error_msg }
}

/**
 * Returns the function that carries out an export and keeps the visit for it. A task that is not
 * meant for an app ends with a problem instead of an exception.
 */
function deliveryBy(visit: Visit) {
  return async (task: ExportTask) => {
    if (!('app' in task.target)) return { problem: refusals.invalid.message }
    return deliver(visit, task, task.target.app, task.target.place)
  }
}
