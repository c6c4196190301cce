/*
 * Runs evaluateRelease over a table of service answers against one fixed installation. Each row
 * builds its answer by spreading over the valid `app`, `sameApp` and `wgt` objects and spoiling
 * one detail, so a result can be traced to that detail. Rows about a faulty package mostly start
 * from `sameApp`, because a newer app would hide the reason.
 */
import { expect, test } from 'vitest'
import { evaluateRelease, type InstallFacts } from './latestRelease'

const facts: InstallFacts = {
  appId: 'voxiny',
  platform: 'android',
  channel: '',
  appVersion: '2.0',
  appVersionCode: '175',
  wgtVersion: '2.0.1',
  runtimeVersion: '5.31-beta',
  compilerRuleVersion: 3,
  supportsWgt: true,
  server: 'http://localhost/',
}

const wgt = {
  version: '2.1',
  min_app_version: '1.9',
  max_app_version: '',
  min_runtime_version: '5.4',
  app_id: 'voxiny',
  platform: 'android',
  channel: '',
  compiler_rule_version: 3,
  url: 'https://files.example.com/a.wgt',
  sha256: 'AB'.repeat(32),
  size: 1,
}

const app = { version_code: ' 2.1 ', platform: 'android', apk_download_url: 'https://a/b.apk' }
/**
 * Equal to the installed "2.0", since compareVersions counts the missing third number as 0.
 */
const sameApp = { ...app, version_code: '2.0.0' }
const mismatch = 'WGT does not match the installed runtime/channel'
const noFile = 'Invalid WGT URL, SHA256 or size'

// The third column is a kind, or the reason when the answer is invalid. With `app` at 2.1, package
// 2.1 is not older and wins; against 2.1.1 it loses. Seventeen nines exceed the largest safe
// integer, so that version is refused although it has digits only.
test.each([
  ['nothing newer', sameApp, 'none'],
  ['a newer app', app, 'app'],
  ['a package as new as the app', { ...app, wgt }, 'wgt'],
  ['a package older than the app', { ...app, version_code: '2.1.1', wgt }, 'app'],
  ['a forced app with a newer package', { ...app, is_force: 1, wgt }, 'app'],
  ['a package that the phone has', { ...sameApp, wgt: { ...wgt, version: '2.0.1' } }, 'none'],
  ['a broken package with a newer app', { ...app, wgt: { ...wgt, sha256: 'ab' } }, 'app'],
  ['no answer', [], 'Missing version response'],
  ['a version of words', { ...app, version_code: '2.x' }, 'Invalid app version'],
  ['a number that is too large', { ...app, version_code: '9'.repeat(17) }, 'Invalid app version'],
  ['another platform', { ...app, platform: 'ios' }, 'Wrong app platform'],
  ['a package that is a text', { ...sameApp, wgt: 'no' }, 'Invalid WGT metadata'],
  ['a package without versions', { ...sameApp, wgt: {} }, 'Invalid WGT versions'],
  ['one for an older app', { ...sameApp, wgt: { ...wgt, max_app_version: '1.9' } }, mismatch],
  [
    'one for a newer runtime',
    { ...sameApp, wgt: { ...wgt, min_runtime_version: '5.32' } },
    mismatch,
  ],
  ['one for another channel', { ...sameApp, wgt: { ...wgt, channel: null } }, mismatch],
  ['a package of 0 bytes', { ...sameApp, wgt: { ...wgt, size: 0 } }, noFile],
  [
    'an address without encryption',
    { ...sameApp, wgt: { ...wgt, url: 'http://a.example/b' } },
    noFile,
  ],
  [
    'an address that looks local',
    { ...sameApp, wgt: { ...wgt, url: 'http://localhost@a/b' } },
    noFile,
  ],
  ['an address on this machine', { ...sameApp, wgt: { ...wgt, url: 'http://[::1]:1/b' } }, 'wgt'],
])('%s', (_, answer, expected) => {
  const check = evaluateRelease(answer, facts)
  // Folds both outcomes into one text, so that a row can't pass by being invalid for another
  // reason.
  expect(check.kind === 'invalid' ? check.reason : check.kind).toBe(expected)
})
