import { expect, test } from 'vitest'
import { openAppURL } from './opener'

const opened = (url: string) => new Promise<boolean>((resolve) => openAppURL(url, resolve))

test.for([
  ['opens a web address', location.origin, true],
  ['tells that no app opened', 'nobody-knows-this://there', false],
  ['runs no script', 'javascript:parent.document.title="run"', false],
])('%s', async ([, url, expected]) => {
  expect(await opened(String(url))).toBe(expected)
  expect(document.title).not.toBe('run')
})
