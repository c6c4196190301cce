/*
 * Shows a vendor's sample accounts in an action sheet, titled in the user's language, and resolves
 * with the account that was picked.
 */
import type { Text } from '@/texts'
import { showActionSheet } from '../surfaces/actionSheet'
import { systemText } from '../systemTexts'
import type { VendorAccount } from '../vendors'

const title: Text = [
  '选择用于登录的{vendor}示例账号',
  '選擇用來登入的 {vendor} 範例帳號',
  'Choose a sample {vendor} account',
  'ログインに使う {vendor} のサンプルアカウントを選択',
]

/** Asks which account signs in; undefined when the user would rather not. */
export async function pickVendorAccount(
  vendor: Text,
  accounts: VendorAccount[],
): Promise<VendorAccount | undefined> {
  const sheet = showActionSheet({
    title: systemText(title, { vendor: systemText(vendor) }),
    items: accounts.map(({ name, detail }) => `${name} (${detail})`),
    isOtherApp: true,
  })
  // The items keep the order of the accounts, so the picked index fits both lists; an index
  // outside, such as -1, gives undefined.
  return accounts[await sheet.picked]
}
