/*
 * Checks with two accounts in one world that `givePhone` moves a phone between them.
 */
import { expect, test } from 'vitest'
import { openBareWorld } from '../testing/world.ts'
import { accountOfOwner, accounts, givePhone } from './accounts.ts'

test('a phone belongs to the account that registered it last', async () => {
  const world = await openBareWorld()
  const [anna, ben] = ['13800000001', '13800000002'].map(
    (phone) => accountOfOwner(world, 'phone', phone).id,
  )
  // Reads the account anew each time, since `givePhone` stores the whole object that it gets.
  const give = (id = '', phone = '') => {
    const account = accounts(world).get(id)
    if (account) givePhone(world, account, phone, 'en-US')
  }
  const phones = () => [anna, ben].map((id = '') => accounts(world).get(id)?.pushClient)

  give(anna, 'phone_1')
  give(anna, 'phone_1')
  expect(phones()).toEqual(['phone_1', ''])
  give(ben, 'phone_1')
  expect(phones()).toEqual(['', 'phone_1'])
  // An empty phone is not looked up among the other accounts, so `ben` keeps his.
  give(anna, '')
  expect(phones()).toEqual(['', 'phone_1'])
})
