/*
 * Runs the sign-in controller against the service, with a code from the website drawn into a fake
 * camera stream. The tests cover a whole sign-in, a change of space, the answers of the service
 * and the parsing of links. Each test gets a new controller, while `isInFront`, the login and the
 * space are shared.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { parseQrSignInLink } from '@/common/account/qrSignIn'
import { hostFor } from '@/common/hosts'
import { setAppLocale } from '@/common/i18n'
import { enterPersonalSpace } from '@/common/team/personalSpace'
import { captureWorkspaceContext } from '@/common/team/workspaceContext'
import { localQrHosts } from '@/config/localQrHosts'
import { getUserInfo } from '@/store/userStore'
import { teamSession } from '@/store/workspaceSession'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { createQrSignInController } from './qrSignIn'

setAppLocale('en-US')
const scope = effectScope()
const openLogin = vi.fn<() => void>()
/**
 * The controller asks for it through `pageVisible` at each check, so a test can change it after
 * the controller is made.
 */
let isInFront = true
let qr: ReturnType<typeof createQrSignInController>

beforeAll(async () => {
  await signIn()
  await getUserInfo()
})
beforeEach(() => {
  isInFront = true
  scope.run(() => {
    qr = createQrSignInController({
      pageVisible: () => isInFront,
      openLogin,
      cameraDenied: () => {},
    })
  })
})
afterEach(() => vi.restoreAllMocks())

const isTold = (text: string) => vi.waitUntil(() => document.body.textContent?.includes(text))

/** Holds the phone's camera in front of a code that the website shows. */
async function findCode() {
  const page = await (await fetch(`${hostFor('website')}/sign-in`, { credentials: 'omit' })).text()
  const code = new DOMParser().parseFromString(page, 'text/html').querySelector('svg')
  const picture = new Image()
  picture.src = `data:image/svg+xml,${encodeURIComponent(code?.outerHTML ?? '')}`
  await picture.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 480 })
  const context = canvas.getContext('2d')
  // Draws again in each frame, since a canvas stream gives new pictures only when the canvas is
  // painted. The code is centred on white: (640 - 300) / 2 = 170 from the left and (480 - 300) / 2
  // = 90 from the top.
  const draw = () => {
    if (!context) return
    context.fillStyle = '#fff'
    context.fillRect(0, 0, 640, 480)
    context.drawImage(picture, 170, 90, 300, 300)
    requestAnimationFrame(draw)
  }
  draw()
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () =>
    canvas.captureStream(),
  )
}

test('whoever scans the code of a computer signs in there, also after a lost answer', async () => {
  await findCode()
  await qr.start()
  expect(qr.device.value).toMatchObject({ platform: 'web' })
  // A lost answer leaves open whether the service has confirmed, so the device has to stay for a
  // second try.
  loseAnswer('POST', 'api/auth/qr/confirm')
  await qr.submit('confirm')
  await isTold('did not complete')
  expect(qr.device.value).not.toBeNull()
  // The first call sets `busy` before it waits for anything, so the cancel returns at once and
  // only the confirmation is sent.
  await Promise.all([qr.submit('confirm'), qr.submit('cancel')])
  await isTold('Check your computer')
  expect(qr).toMatchObject({ device: { value: null }, busy: { value: false } })

  // The camera still shows the code that was just used, which the service now turns down.
  await qr.start()
  await isTold('status changed')
  expect(qr.device.value).toBeNull()
})

test('another space, and another page, end what was asked', async () => {
  await findCode()
  await qr.start()
  // The watcher of the space runs within this assignment, so the device is dropped without waiting
  // for a request.
  teamSession.teamId = 'team1'
  await isTold('account or workspace changed')
  expect(qr.device.value).toBeNull()
  // Leaves the team again, as the tests that follow use the same session.
  enterPersonalSpace(captureWorkspaceContext())

  isInFront = false
  await qr.start()
  expect(qr.device.value).toBeNull()
})

test('what the service answers decides whether the user can go on', async () => {
  await findCode()
  // Replaces the answer to the next request only, with the same number as HTTP status and as
  // `code` in the body.
  const answer = (status: number, data: object | null, headers = {}) =>
    vi
      .spyOn(globalThis, 'fetch')
      .mockResolvedValueOnce(
        new Response(JSON.stringify({ code: status, data }), { status, headers }),
      )
  // A 200 is not enough: no device can be read from this data, so the user is told that the code
  // is invalid.
  answer(200, { status: 'scanned', device: { platform: 'web', ip: '::1', created_at: 1 } })
  await qr.start()
  await isTold('sign-in screen on your computer')
  answer(410, null)
  await qr.start()
  await isTold('expired')
  answer(401, null)
  await qr.start()
  expect(openLogin).toHaveBeenCalledOnce()
  // Without an error name in its data, a 404 means that the service does not offer this at all.
  answer(404, null)
  await qr.start()
  expect(qr.available.value).toBe(false)
})

test('only whole links of a known host count', () => {
  const ticket = 'a'.repeat(43)
  const host = localQrHosts.mainland.website
  const link = (parts = `region=cn&environment=prod&scan_ticket=${ticket}`, at = host) =>
    `https://${at}/links/qr-login#${parts}`
  expect(parseQrSignInLink(link())).toMatchObject({ region: 'cn', scan_ticket: ticket })
  // Each of these must be refused as a whole. The ticket in `link()` has 43 characters, for
  // example, so the added "a" makes 44, and a link for `cn` does not count on the international
  // host.
  const wrong = [
    link().replace('https', 'http'),
    `${link()} `,
    `${link()}&more=1`,
    `${link()}&region=cn`,
    `${link()}a`,
    link(undefined, 'example.com'),
    link(undefined, host.toUpperCase()),
    link(undefined, localQrHosts.international.website),
    link(`region=cn&region=cn&scan_ticket=${ticket}`),
    link(`region=cn&scan_ticket=${ticket}`),
  ]
  expect(wrong.map(parseQrSignInLink)).toEqual(wrong.map(() => null))
})
