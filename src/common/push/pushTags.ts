/*
 * Keeps exactly one region tag on the device, the one of the current region. Requests from the
 * start, from watchers and from the network all go through `syncPushTags`, which sets a flag; a
 * single loop makes passes until the flag stays down. Each pass compares the situation it began
 * with to the present one and gives way to a new pass when they differ.
 */
import { watch } from 'vue'
import { logFor } from '@/platform/log'
import { onNetworkChange } from '@/platform/network'
import { bindDeviceTag, listDeviceTags, unbindDeviceTag } from '@/platform/plugins/push'
import { spaceIdentity } from '@/store/spaceIdentity'
import { currentRegion } from '../region'

const { warn } = logFor('common/pushTags', '[PushTags]')

/** Other tags of the device belong to somebody else. */
const regionTags = { mainland: 'region_cn', international: 'region_global' }

/** The push service has started. */
let isEnabled = false
let isRunning = false
let isPending = false
let stopFollowing: (() => void) | undefined

export function startPushTagSync() {
  isEnabled = true
  stopFollowing ??= followChanges()
  syncPushTags()
}

export function stopPushTagSync() {
  // A pass under way is not cut off; it ends at its next `isStale`.
  isEnabled = false
  isPending = false
  stopFollowing?.()
  stopFollowing = undefined
}

/** Brings the device's push tags in line with the region. Answers at once and never fails. */
export function syncPushTags() {
  // A wish before the start is lost, which does no harm, as the start makes a pass of its own.
  isPending = isEnabled
  if (isEnabled && !isRunning) void syncWhilePending()
}

/** However often it is asked for meanwhile, one more pass is enough. */
async function syncWhilePending() {
  isRunning = true
  while (isPending) {
    // Lowered before the pass, not after it, so that a wish made meanwhile brings another round.
    isPending = false
    await syncOnce().catch((failure: unknown) =>
      warn('标签同步失败，前台或网络恢复时重试', failure),
    )
  }
  isRunning = false
}

async function syncOnce() {
  const startedFor = situation()
  const wanted = regionTags[currentRegion()]
  // Does more than answer: when the situation has changed, it also asks for the next pass.
  const isStale = () => {
    const isChanged = situation() !== startedFor
    if (isChanged) syncPushTags()
    return isChanged || !isEnabled
  }

  const tags = await new Promise<string[]>((resolve, reject) =>
    listDeviceTags((found) => resolve(found.tags), reject),
  )
  if (isStale()) return
  // With region_cn wanted, only region_global can be surplus; foreign tags never get into this
  // list.
  const surplus = Object.values(regionTags).filter((tag) => tag !== wanted && tags.includes(tag))
  // `ends` are resolve and reject, handed on as the success and failure callbacks.
  if (surplus.length) await new Promise<void>((...ends) => unbindDeviceTag(surplus, ...ends))
  if (isStale()) return
  if (!tags.includes(wanted)) await new Promise<void>((...ends) => bindDeviceTag([wanted], ...ends))
  // Called for its effect alone: a change during the binding still gets its pass.
  isStale()
}

function followChanges() {
  const stopWatching = watch(situation, syncPushTags)
  const stopListening = onNetworkChange(({ isConnected }) => isConnected && syncPushTags())
  return () => {
    stopWatching()
    stopListening()
  }
}

/**
 * Includes the space, so a change of space also brings a pass when the region stays the same.
 */
function situation(): string {
  return `${spaceIdentity()}:${currentRegion()}`
}
