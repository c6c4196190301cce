import { publicApi } from '../api.ts'
import { hosts } from '../hosts.ts'
import { localeOf } from '../locale.ts'

publicApi.get('/api/public/info', () => ({
  supported_network_platforms: ['tiktok', 'youtube', 'douyin', 'xiaohongshu', 'instagram'],
  supported_transcript_languages_switch: true,
}))

/** The first one is the default. Each has its own name for itself, which its speakers find in any list. */
publicApi.get('/api/audio/languages', ({ world, incoming }) => {
  const chinese = { label: '中文 / English', code: 'zh,en' }
  const english = { label: 'English', code: 'en' }
  const isChineseFirst = world.region === 'mainland' || localeOf(incoming).startsWith('zh')
  return [
    ...(isChineseFirst ? [chinese, english] : [english, chinese]),
    { label: '日本語', code: 'ja' },
    { label: '한국어', code: 'ko' },
    { label: '粵語', code: 'yue' },
    { label: 'Español', code: 'es' },
    { label: 'Français', code: 'fr' },
    { label: 'Deutsch', code: 'de' },
  ]
})

/** The remote configuration: what can change for every installed app without a release. */
hosts.images.get('/config/config.json', (c) =>
  c.json({ isOnboardingLogin: false, isOnboardingSkip: false, onboardingSkipNumber: 3 }),
)
