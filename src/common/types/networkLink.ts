import { isWebAddress } from '@/platform/webAddress'
import {
  coerceString,
  finiteNumberOr,
  oneOf,
  recordOf,
  trimmedStringList,
  type ReadBy,
} from '../json'

const platforms = ['tiktok', 'douyin', 'youtube', 'xiaohongshu', 'instagram'] as const

/** What the service found behind the link of an online video or audio post. */
export type NetworkLinkInfo = ReadBy<typeof readNetworkLink>

/** Null for a platform that this app doesn't know. */
export function readNetworkLink(value: unknown) {
  const { platform, ...link } = readLink(value)
  return platform && { platform, ...link }
}

const readLink = recordOf({
  platform: oneOf(platforms, null),
  title: coerceString,
  cover_url: coerceString,
  audio_urls: webAddresses,
  video_urls: webAddresses,
  /** 0 for none. */
  network_task_id: finiteNumberOr,
})

function webAddresses(value: unknown) {
  return trimmedStringList(value).filter(isWebAddress)
}
