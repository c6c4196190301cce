import { accounts, type Account } from '../data/accounts.ts'
import { sample } from '../plumbing/samples.ts'

interface Person extends Pick<Account, 'id' | 'phone' | 'email' | 'userType' | 'wechat'> {
  /** In the mainland, and elsewhere. */
  names: [string, string]
}

/**
 * People who can sign in everywhere with their phone number or e-mail address: the terminal shows
 * the code.
 */
export const people = {
  lena: {
    id: '100000001',
    phone: '13800000001',
    email: 'lena@example.com',
    names: ['林娜', 'Lena Lin'],
  },
  david: {
    id: '100000002',
    phone: '13800000002',
    email: 'david@example.com',
    names: ['戴维', 'David Dai'],
  },
  anna: {
    id: '100000003',
    phone: '13800000003',
    email: 'anna@example.com',
    names: ['安娜', 'Anna An'],
  },
  leon: {
    id: '100000004',
    phone: '13800000004',
    email: 'leon@example.com',
    names: ['李昂', 'Leon Li'],
  },
  yuki: {
    id: '100000005',
    phone: '13800000005',
    email: 'yuki@example.com',
    names: ['田中優希', 'Yuki Tanaka'],
  },
  kai: {
    id: '100000006',
    phone: '13800000006',
    email: 'kai@example.com',
    wechat: 'kai',
    names: ['郑凯', 'Kai Zheng'],
  },
  mina: {
    id: '100000007',
    phone: '13800000007',
    email: 'mina@example.com',
    names: ['闵娜', 'Mina Min'],
  },
  developer: {
    id: '100000008',
    phone: '13800000008',
    email: 'dev@example.com',
    userType: 'dev',
    names: ['何川', 'Sam He'],
  },
  /** Known by WeChat only: signing in asks for a phone number. */
  xiaoman: {
    id: '100000009',
    phone: '',
    email: '',
    wechat: 'xiaoman',
    names: ['小满', 'Xiaoman'],
  },
} satisfies Record<string, Person>

sample((world) => {
  const now = Date.now()
  for (const [name, { names, ...person }] of Object.entries<Person>(people)) {
    accounts(world).put({
      ...person,
      nickname: names[world.region === 'mainland' ? 0 : 1],
      avatar: `people/${name}.png`,
      // The one who signs in with WeChat for the first time is asked about themselves.
      profile: person.wechat && !person.phone ? undefined : {},
      pushClient: '',
      createdAt: now,
      updatedAt: now,
      lastLogin: now,
    })
  }
})
