import { expect, onTestFinished, test } from 'vitest'
import { startServiceAndPhone } from '../testing/phone.ts'

test('an invitation names its team as it is written, and opens the app in its region', async () => {
  const { phone, stop } = await startServiceAndPhone()
  onTestFinished(stop)
  const page = async (path: string) => {
    const answer = await fetch(`${phone.hosts}/website/${path}`, {
      headers: { 'Accept-Language': 'zh-TW' },
    })
    return { status: answer.status, text: await answer.text() }
  }
  await phone.signIn()
  const { data } = await phone.call('POST', 'api/teams', { name: '<script>R&D' })
  const { public_id } = data.team as { public_id: string }
  phone.use(String((await phone.call('POST', `api/teams/${public_id}/switch`)).data.team_token))
  const token = String((await phone.call('POST', 'api/team/join-link')).data.token)

  const { status, text } = await page(`en/j/${token}`)
  expect(status).toBe(200)
  expect(text).toContain('138****5678 invites you to join')
  expect(text).toContain('<h1>&lt;script&gt;R&amp;D</h1>')
  const link = `vxapp://team-join/${token}?region=mainland`
  expect(text).toContain(`href="/#launch=${encodeURIComponent(link)}"`)
  expect((await page(`j/${token}`)).text).toContain('邀請你加入團隊')
  expect((await page(`cn/j/${token}`)).text).toContain('邀请你加入团队')

  await phone.call('POST', 'api/team/join-link', { regenerate: true })
  expect(await page(`ja/j/${token}`)).toMatchObject({
    status: 410,
    text: expect.stringContaining('この招待は無効になりました'),
  })
})
