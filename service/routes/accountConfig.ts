import { api } from '../api.ts'
import { readObject } from '../json.ts'
import { refusals } from '../refusals.ts'
import { table } from '../world.ts'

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
  if (query.type === 'account_context') return settings
  configs(world).put({ id: account.id, settings })
  return settings
})
