import { expect, test } from 'vitest'
import { takeLinkFromAddress } from './launchLink'

test.each([
  [
    '#launch=vxapp%3A%2F%2Fteam-join%2Fa%252Bb%3Fregion%3Dmainland',
    'vxapp://team-join/a%2Bb?region=mainland',
  ],
  ['#launch=https%3A%2F%2Fexample.com', ''],
  ['#launch=javascript%3Aalert(1)%2F%2Fvxapp%3A', ''],
  ['#launch=%E0%A4%A', ''],
  ['#launch=', ''],
])('%s leaves the address and gives "%s"', (hash, link) => {
  const address = location.pathname + location.search
  const state = { position: 3 }
  history.replaceState(state, '', address + hash)

  expect(takeLinkFromAddress()).toBe(link)
  expect(location.href).toBe(location.origin + address)
  expect(history.state).toEqual(state)
})
