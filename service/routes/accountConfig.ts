import { api } from '../api.ts'
import type { Account } from '../data/accounts.ts'
import { members, teamsOf } from '../data/teams.ts'
import { readObject, type JsonObject } from '../json.ts'
import { refusals } from '../refusals.ts'
import { table, type World } from '../world.ts'

interface AccountConfig {
  /** That of the account. */
  id: string
  /** How the person records: the app's own fields, which the service keeps as they come. */
  settings: object
}

const configs = table<AccountConfig>('accountConfigs')

api.get(
  '/api/user/account-config',
  ({ world, asker }) => configs(world).get(asker.account.id)?.settings,
)

api.put('/api/user/account-config', ({ world, asker: { account }, query, body }) => {
  const settings = readObject(body, 'data')
  if (!settings) return refusals.invalid
  if (query.type === 'account_context') return leaveTeams(world, account, settings)
  configs(world).put({ id: account.id, settings })
  return settings
})

/** The app tells when its user goes back to the personal space: then no team is the last one used. */
function leaveTeams(world: World, account: Account, context: JsonObject) {
  if (context.context_type !== 'personal') return refusals.invalid
  for (const { member } of teamsOf(world, account.id)) {
    members(world).put({ ...member, enteredAt: 0 })
  }
  return context
}
