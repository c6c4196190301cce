/*
 * Reads which apps the user has connected and takes a connection away. Rows from the service and
 * the fallback list are built by the same function, so both have the same fields. Disconnecting
 * hands over the request together with a lookup that fetches the list again and tells from it
 * whether the connection is gone.
 */
import { sendForAccount } from '../account/accountWork'
import { coerceBoolean, coerceObject, listOf, oneOf, trimmedString } from '../json'
import { lookUp } from '../lookup'
import { apiRequest } from '../request'
import { accountPath, connectedAppKeys, type ConnectedApp } from './connectedApps'

/** The user's account at an app. */
export interface IntegrationConnection {
  provider: ConnectedApp
  connected: boolean
  /** "active", "expired" or "revoked"; all else is none. */
  status: string
  account_name: string
  account_email: string
}

export const fetchConnections = () => apiRequest({ url: 'api/connections', method: 'GET' })

/** What is shown where nothing is known: each app can still be connected. */
export const noConnections: IntegrationConnection[] = connectedAppKeys.map((provider) =>
  connectionWith(provider, {}),
)

export function readConnections(data: unknown): IntegrationConnection[] {
  const { connections } = coerceObject(data)
  if (!Array.isArray(connections)) return noConnections
  return listOf((row) => {
    // A row whose provider is not among the known apps yields null in place of a connection.
    const provider = oneOf(connectedAppKeys, null)(coerceObject(row).provider)
    return provider && connectionWith(provider, row)
  })(connections)
}

/**
 * Has to stay a function declaration: `noConnections` calls it while the module loads, before this
 * line is reached.
 */
function connectionWith(provider: ConnectedApp, row: unknown): IntegrationConnection {
  const { connected, status, account_name, account_email } = coerceObject(row)
  return {
    provider,
    connected: coerceBoolean(connected),
    status: trimmedString(status),
    account_name: trimmedString(account_name),
    account_email: trimmedString(account_email),
  }
}

export function disconnectProvider(app: ConnectedApp) {
  const send = () => apiRequest({ url: `${accountPath(app)}/disconnect`, method: 'POST' })
  // An app that is missing from the list counts as gone, just like one listed with `connected`
  // false.
  const isGone = (data: unknown) =>
    !readConnections(data).some(({ provider, connected }) => provider === app && connected)
  return sendForAccount(send, {
    name: `connection:${app}`,
    find: lookUp(fetchConnections, isGone),
  })
}
