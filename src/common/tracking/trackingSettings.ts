import type { Region } from '@/config/hosts'
import { hostSettings, logTopicSettings, type LogTopic } from '@/config/settings'
import { localServiceAddress } from '@/platform/localService'
import { jsonField, jsonString } from '../json'
import { currentRegion } from '../region'

const mainlandTrackingSettings = topicOf('mainland')
const internationalTrackingSettings = topicOf('international')

/** Where analytics of the current region go; undefined while no topic is known there. */
export function trackingTopic(): LogTopic | undefined {
  const topic =
    currentRegion() === 'mainland' ? mainlandTrackingSettings : internationalTrackingSettings
  return Object.values(topic).every(Boolean) ? topic : undefined
}

/** Takes over what the remote configuration names, until the app ends. */
export function applyTrackingOverrides(remoteConfig: unknown) {
  override(mainlandTrackingSettings, jsonField(remoteConfig, 'mainlandTrackingConfig'))
  override(internationalTrackingSettings, jsonField(remoteConfig, 'overseasTrackingConfig'))
}

function override(settings: LogTopic, remote: unknown) {
  const endpoint = jsonString(remote, 'endpoint') ?? ''
  // Analytics tell what somebody does all day, so they never travel unencrypted.
  if (endpoint.startsWith('https://')) settings.endpoint = endpoint
  settings.projectId = jsonString(remote, 'projectId') || settings.projectId
  settings.topicId = jsonString(remote, 'topicId') || settings.topicId
}

/** The local service takes the analytics of builds that use it, not those of another backend. */
function topicOf(region: Region): LogTopic {
  const settings = logTopicSettings[region]
  if (settings.endpoint || hostSettings[region].api) return { ...settings }
  const endpoint = `${localServiceAddress()}/hosts/${region}/logs`
  return { endpoint, projectId: 'voxiny', topicId: 'app' }
}
