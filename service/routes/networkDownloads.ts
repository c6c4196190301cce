import { textIn, type Text } from '../../src/texts.ts'
import { api } from '../api.ts'
import { putLink } from '../data/links.ts'
import { texts } from '../json.ts'
import { localeOf } from '../locale.ts'
import { refuse } from '../refusals.ts'
import { conversations } from '../speech/conversations.ts'
import { speechIn, spokenConversation } from '../speech/spoken.ts'

const platforms: [platform: string, host: RegExp, media: 'sound' | 'film'][] = [
  ['youtube', /(^|\.)(youtube\.com|youtu\.be)$/, 'film'],
  ['tiktok', /(^|\.)tiktok\.com$/, 'sound'],
  ['instagram', /(^|\.)instagram\.com$/, 'film'],
  ['douyin', /(^|\.)(douyin|iesdouyin)\.com$/, 'sound'],
  ['xiaohongshu', /(^|\.)(xiaohongshu\.com|xhslink\.com)$/, 'sound'],
]

/**
 * Finds the media behind a pasted link. Sample links have "voxiny-sample" in them, such as
 * https://youtu.be/voxiny-sample; with a code in its place, as in "voxiny-502", the answer is that
 * refusal, and with "voxiny-gone" the media can't be downloaded.
 */
api.post('/api/network-download/resolve', ({ world, incoming, addressOf, asker, body }) => {
  const address = readAddress(texts(body, 'share_url').share_url)
  const [platform, , kind] = platforms.find(([, host]) => host.test(address?.hostname ?? '')) ?? []
  if (!address || !platform) return unsupported
  const [, sample] = /voxiny-(\w+)/.exec(address.href) ?? []
  if (sample && /^(40[013]|422|50[02])$/.test(sample)) return refuse(Number(sample), noWords)
  if (sample !== 'sample' && sample !== 'gone') return onlySamples

  const language = kind === 'film' ? 'en-US' : localeOf(incoming)
  const speech = speechIn[language]
  const file = kind === 'film' ? 'film.mp4' : `speech/${speech}.mp3`
  const media = `${addressOf('media')}/${sample === 'gone' ? `gone/${file}` : file}`
  return {
    platform,
    title: textIn(language, conversations[spokenConversation].title),
    cover_url: `${addressOf('images')}/teams/harbour.png`,
    audio_urls: kind === 'film' ? [] : [media],
    video_urls: kind === 'film' ? [media] : [],
    network_task_id: putLink(world, { account: asker.account.id, platform, speech, language }),
  }
})

/** In characters. The name of a host may be so long that it takes seconds to read. */
const longestLink = 5000

/** People paste what the platform's share button copies: often a whole sentence around the link. */
function readAddress(pasted: string) {
  const [link] = /https?:\/\/[\w\-.~:/?#@!$&'()*+,;=%]+/i.exec(pasted) ?? []
  const isLink = link && link.length <= longestLink && URL.canParse(link)
  return isLink ? new URL(link) : undefined
}

/** The app has its own words for these. */
const noWords: Text = ['', '', '', '']

const unsupported = refuse(400, noWords)

const onlySamples = refuse(502, [
  '本地服务只能解析示例链接，例如 https://youtu.be/voxiny-sample',
  '本機服務只能解析範例連結，例如 https://youtu.be/voxiny-sample',
  'The local service resolves sample links only, such as https://youtu.be/voxiny-sample',
  'ローカルサービスで使えるのはサンプルのリンクだけです（例：https://youtu.be/voxiny-sample）',
])
