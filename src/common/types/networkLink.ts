import { isWebAddress } from '@/platform/webAddress'
import { coerceString, finiteNumberOr, oneOf, recordOf, trimmedStringList } from '../json'

/** What the service found behind the link of an online video or audio post. */
export interface NetworkLinkInfo {
  platform: (typeof platforms)[number]
  title: string
  cover_url: string
  audio_urls: string[]
  video_urls: string[]
  /** 0 for none. */
  network_task_id: number
}

const platforms = ['tiktok', 'douyin', 'youtube', 'xiaohongshu', 'instagram'] as const

/** Null for a platform that this app doesn't know. */
export function readNetworkLink(value: unknown): NetworkLinkInfo | null {
  const { platform, ...link } = readLink(value)
  return platform && { platform, ...link }
}

function webAddresses(value: unknown) {
  return trimmedStringList(value).filter(isWebAddress)
}

const readLink = recordOf<
  Omit<NetworkLinkInfo, 'platform'> & { platform: NetworkLinkInfo['platform'] | null }
>({
  platform: oneOf(platforms, null),
  title: coerceString,
  cover_url: coerceString,
  audio_urls: webAddresses,
  video_urls: webAddresses,
  network_task_id: finiteNumberOr,
})
