/*
 * Feeds user agent texts of phones, tablets and a computer to `readUserAgent` and compares what it
 * makes of them.
 */
import { expect, test } from 'vitest'
import { readUserAgent } from './device'

const webKit = 'AppleWebKit/537.36 (KHTML, like Gecko)'

// Android texts also contain "Linux", and Apple's contain "Mac OS"; neither may win. Without
// "Mobile", Android counts as a pad. Versions are read from Apple's texts only, with 18_7 becoming
// 18.7.
test.each([
  [
    `Mozilla/5.0 (Linux; Android 10; K) ${webKit} Chrome/156.0.0.0 Mobile Safari/537.36`,
    { osName: 'android', osVersion: '', deviceModel: '', deviceType: 'phone' },
  ],
  [
    `Mozilla/5.0 (Linux; Android 10; K) ${webKit} Chrome/156.0.0.0 Safari/537.36`,
    { osName: 'android', deviceType: 'pad' },
  ],
  [
    `Mozilla/5.0 (iPhone; CPU iPhone OS 18_7 like Mac OS X) ${webKit} Version/26.0 Mobile/15E148`,
    { osName: 'ios', osVersion: '18.7', deviceModel: 'iPhone', deviceType: 'phone' },
  ],
  [
    `Mozilla/5.0 (iPad; CPU OS 17_1_1 like Mac OS X) ${webKit} Version/17.1 Mobile/15E148`,
    { osName: 'ios', osVersion: '17.1.1', deviceModel: 'iPad', deviceType: 'pad' },
  ],
  [
    `Mozilla/5.0 (X11; Linux x86_64) ${webKit} Chrome/156.0.0.0 Safari/537.36`,
    { osName: 'linux', deviceModel: '', deviceType: 'pc' },
  ],
])('%s', (text, device) => {
  // Fields that a row leaves out aren't checked.
  expect(readUserAgent(text)).toMatchObject(device)
})
