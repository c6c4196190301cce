import { api } from '../api.ts'
import { accounts, findAccount, type Account } from '../data/accounts.ts'
import { makeLoginToken } from '../data/tokens.ts'
import { texts } from '../json.ts'
import { refusals, refuse } from '../refusals.ts'
import { people } from '../samples/people.ts'
import type { World } from '../world.ts'

/** Lets a developer sign in as anybody, to see what they see. */
api.post('/api/admin/impersonation-token', ({ world, asker: { account }, body }) => {
  const { user_id } = texts(body, 'user_id')
  if (!isDeveloper(account)) return refusals.notAllowed
  const target = findAccount(world, ({ id, endsAt }) => id === user_id && !endsAt)
  if (!target) return nobody
  return { token: makeLoginToken(world, target).token, user_id }
})

/** The accounts to test with; for one that is named, what signs in there. */
api.post('/api/auth/token/login', ({ world, asker: { account }, body }) => {
  const { target_user_id } = texts(body, 'target_user_id')
  if (!isDeveloper(account)) return refusals.notAllowed
  const testers = testAccounts(world)
  if (!target_user_id) {
    return { test_users: testers.map(({ id, nickname }) => ({ id, note: nickname })) }
  }
  const target = testers.find(({ id }) => id === target_user_id)
  if (!target) return nobody
  return { token: makeLoginToken(world, target).token, target_user_id }
})

function isDeveloper({ userType }: Account) {
  return userType === 'dev'
}

function testAccounts(world: World) {
  return Object.values(people).flatMap(({ id }) => {
    const account = accounts(world).get(id)
    return account && !account.endsAt && !isDeveloper(account) ? [account] : []
  })
}

const nobody = refuse(404, [
  '用户不存在',
  '使用者不存在',
  'There is no such user',
  'ユーザーが見つかりません',
])
