/*
 * Serves the browser pages where somebody allows access to an app, looks at the connected account
 * and its documents, or withdraws the access. Codes from tickets carry a decision from one page to
 * the next: showing the question only reads a code, following an answer takes it. Routes that make
 * or take tickets wait for the state to be saved before they answer, and those that change
 * something end in a redirect.
 */
import { documentsIn, readAppDocument } from '../data/appDocuments.ts'
import { accountAtSite, siteAddress } from '../data/appSites.ts'
import {
  appAccountId,
  appNames,
  connect,
  connectedApps,
  isConnected,
  makeFirstPlace,
  placesIn,
  readAppAccount,
  revoke,
  type AppAccount,
} from '../data/connectedApps.ts'
import { makeTicket, readTicket, takeTicket } from '../data/tickets.ts'
import { hosts, type Visit } from '../hosts.ts'
import { localeOfBrowser } from '../locale.ts'
import { allowPage, documentPage, messagePage, sitePage } from '../website/connectedAppPages.ts'

/**
 * The other side of the connected apps. Pages of the service can send no forms, so that whatever
 * changes something is a link with a code that works once.
 */
for (const app of connectedApps) {
  const path = `/apps/${app}`

  hosts.vendors.get(`${path}/allow/:code`, ({ req, env, html }) => {
    const locale = localeOfBrowser(env)
    const code = req.param('code')
    // Reading leaves the ticket valid, so the page can be reloaded until somebody answers.
    const owner = readTicket(env.world, `allow-${app}`, code)
    if (!owner) return html(messagePage(env, locale, app, 'tooOld'), 410)
    // The page builds its answer links on this address; the route below accepts it followed by
    // own, new or no.
    const address = `${env.addressOf('vendors')}${path}/allow/${code}`
    return html(allowPage(env, locale, app, owner, address))
  })

  hosts.vendors.get(`${path}/allow/:code/:answer{own|new|no}`, async ({ req, env, redirect }) => {
    const { world } = env
    const answer = req.param('answer')
    // Tracking starts before the ticket is taken, so that saved() covers both the used code and
    // the new connection.
    const saved = world.state.trackSaves()
    // Taking the ticket uses it up for all three answers. A second click on any of them finds no
    // owner and ends at tooOld.
    const owner = takeTicket(world, `allow-${app}`, req.param('code'))
    const account = owner ? { owner, app, isNew: answer === 'new' } : undefined
    const isAllowed = account && answer !== 'no'
    if (isAllowed) connect(world, account)
    await saved()
    if (isAllowed) env.world.tell(`${appNames[app]} is connected: ${siteAddress(env, account)}`)
    // With a valid code, 'own' and 'new' lead to allowed and 'no' to declined; without an owner
    // there is no account, hence tooOld.
    const outcome = isAllowed ? 'allowed' : account ? 'declined' : 'tooOld'
    // The result has an address of its own, so reloading it does not send the used code again.
    return redirect(`${env.addressOf('vendors')}${path}/${outcome}`, 303)
  })

  for (const outcome of ['allowed', 'declined', 'tooOld'] as const) {
    hosts.vendors.get(`${path}/${outcome}`, ({ env, html }) =>
      html(messagePage(env, localeOfBrowser(env), app, outcome)),
    )
  }

  for (const change of ['withdraw', 'begin'] as const) {
    hosts.vendors.get(`${path}/${change}/:code`, async ({ req, env, redirect }) => {
      const { world } = env
      const saved = world.state.trackSaves()
      // The change is part of the ticket's purpose, so a code made for 'begin' cannot be used to
      // withdraw.
      const id = takeTicket(world, `app-${change}`, req.param('code')) ?? ''
      const account = readAppAccount(world, id)
      if (account) changes[change](world, account)
      await saved()
      // Success leads back to the page of the account, which is then built anew from the changed
      // state.
      const next = account ? siteAddress(env, account) : `${env.addressOf('vendors')}${path}/tooOld`
      return redirect(next, 303)
    })
  }
}

hosts.vendors.get('/apps/accounts/:id/:key', async ({ req, env, html, notFound }) => {
  const { world } = env
  const account = accountAtSite(world, req.param('id'), req.param('key'))
  if (!account) return notFound()
  // Merely showing this page makes tickets for its links. They are saved before the page goes out,
  // so a link cannot arrive ahead of its stored code.
  const saved = world.state.trackSaves()
  // A link is offered only where it makes sense: withdrawing while the account is connected,
  // beginning while it has no place yet.
  const links = {
    site: siteAddress(env, account),
    withdraw: isConnected(world, account) ? changeLink(env, account, 'withdraw') : undefined,
    begin: placesIn(world, account).length === 0 ? changeLink(env, account, 'begin') : undefined,
  }
  await saved()
  return html(sitePage(env, localeOfBrowser(env), account, documentsIn(world, account), links))
})

hosts.vendors.get('/apps/accounts/:id/:key/:document', async ({ req, env, html, notFound }) => {
  const account = accountAtSite(env.world, req.param('id'), req.param('key'))
  const document =
    account && documentsIn(env.world, account).find(({ id }) => id === req.param('document'))
  if (!document) return notFound()
  const text = await readAppDocument(env.world, document)
  return html(documentPage(env, localeOfBrowser(env), account, siteAddress(env, account), text))
})

/**
 * These keys serve three times: as part of the path, as part of the ticket's purpose and to pick
 * the function that runs.
 */
const changes = { withdraw: revoke, begin: makeFirstPlace }

function changeLink(
  { world, addressOf }: Visit,
  account: AppAccount,
  change: keyof typeof changes,
) {
  const code = makeTicket(world, `app-${change}`, appAccountId(account))
  return `${addressOf('vendors')}/apps/${account.app}/${change}/${code}`
}
