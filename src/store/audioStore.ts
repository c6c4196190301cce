import { shallowReactive } from 'vue'
import { translate } from '@/common/i18n'
import { renewSoundAddress } from '@/common/records/soundAddress'
import { showAppToast } from '@/common/toast'
import { userDataDir } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import { createSoundPlayer, type SoundEvent, type SoundPlayer } from '@/platform/media/soundPlayer'
import { isWebAddress } from '@/platform/webAddress'
import { recordingStatus } from './recording/recordingState'

const { log, error } = logFor('store/audioStore')

const atRest = {
  _audioContext: undefined as SoundPlayer | undefined,
  /** 0 when the owner doesn't tie the player to a record. */
  playAudioRecordId: 0,
  /** In seconds, like all times here. */
  currentTime: 0,
  /** 0 until it is known. */
  duration: 0,
  /** Where to jump as soon as the sound is playable; 0 for nowhere. */
  startTime: 0,
  buffered: 0,
  isCanplay: false,
  isPlaying: false,
  /** Also when it is stopped. */
  isPaused: true,
  isPlayEnd: false,
  /** A jump takes its time, during which the phone may report pauses and old positions. */
  _isChanging: false,
  isLoading: false,
  /** It plays, but has come to a place that isn't loaded yet. */
  isWaiting: false,
  /** Who plays: "detail", or "file-card:<list>:<record>" with both parts encoded. */
  source: '',
  playbackRate: 1,
}

export type AudioPlayerState = typeof atRest & { volume: number }

/** The app's one player. Pages show it and mark it as theirs. */
export const AudioPlayer = shallowReactive<AudioPlayerState>({ ...atRest, volume: 0.5 })

const jumpTime = 300
/** In ms. A host that is silent lets a browser wait for minutes. */
const loadPatience = 60_000
let loadTimer = -1

/** The sound starts as soon as it is playable. */
let autoplayPending = false
let seekGuardTimer = -1
/** An address holds for hours. When a new one fails at once, the sound has another fault. */
const renewalPause = 60_000
let nextRenewal = 0

/** Recordings of older versions are known by the paths that the system had for the app's files. */
export function toPlayablePath(path: string): string {
  const plain = path.replace(/^file:\/\//, '')
  const kept = /^\/?data\/(?:user\/0|data)\/.*\/files\/(.+)$/s.exec(plain)?.[1]
  if (!kept) return path
  const playable = `${userDataDir}/${kept}`
  log('[Audio] Android 播放路径映射:', path, playable)
  return playable
}

/** Makes the sound ready to play. One that is there already keeps its position. */
export function loadAudio(path: string) {
  if (refusesToPlay()) return
  if (!path.trim()) {
    log('音频文件路径为空')
    showAppToast({ title: translate('store.audio.invalidPath') })
    return
  }
  const src = toPlayablePath(path)
  const isUsable = AudioPlayer.isCanplay || AudioPlayer.isLoading
  if (AudioPlayer._audioContext?.src === src && isUsable) {
    AudioPlayer.isPlayEnd = false
    return
  }
  AudioPlayer._audioContext?.destroy()
  autoplayPending = false
  nextRenewal = 0
  Object.assign(AudioPlayer, { isLoading: true, duration: 0, isCanplay: false })
  const player = createSoundPlayer((event, errMsg) => {
    if (player === AudioPlayer._audioContext) follow(player, event, errMsg)
  })
  AudioPlayer._audioContext = player
  player.playbackRate = AudioPlayer.playbackRate
  player.src = src
  limitLoad()
}

function limitLoad() {
  clearTimeout(loadTimer)
  loadTimer = setTimeout(
    () => AudioPlayer.isLoading && giveUp('the sound did not come'),
    loadPatience,
  )
}

/** Plays the sound at the path, or with "" the one that is loaded. */
export function playAudio(path: string) {
  if (refusesToPlay()) return
  if (path) loadAudio(path)
  const player = AudioPlayer._audioContext
  if (!player) {
    error('音频上下文未创建，无法播放')
    AudioPlayer.isLoading = false
    showAppToast({ title: translate('store.audio.playFailed') })
    return
  }
  AudioPlayer.isPlayEnd = false
  if (!AudioPlayer.isCanplay) {
    autoplayPending = true
    return
  }
  jumpToStart()
  void start(player, '播放音频失败:')
}

export function pauseAudio() {
  const player = AudioPlayer._audioContext
  if (!player || !AudioPlayer.isPlaying) return
  endJump()
  noteStop()
  player.pause()
}

/** After the end, only a jump or a new start plays again. */
export function resumeAudio() {
  const player = AudioPlayer._audioContext
  if (player && AudioPlayer.isPaused && !AudioPlayer.isPlayEnd) void start(player, '继续播放失败:')
}

/** Jumps to a second of the sound. With `resume`, it also plays from there if it was silent. */
export function seekAudio(position: number, resume = true) {
  const player = AudioPlayer._audioContext
  const { isCanplay, isPlaying, isPaused, isPlayEnd } = AudioPlayer
  if (!isCanplay || !player) {
    log('音频未准备好，无法跳转:', isCanplay, player !== undefined, position)
    return
  }
  endJump()
  AudioPlayer._isChanging = true
  seekGuardTimer = setTimeout(endJump, jumpTime)
  jump(player, position)
  AudioPlayer.isPlayEnd = false
  if (isPlaying || (resume && (isPlayEnd || isPaused))) void start(player, 'seek 后播放失败:')
}

export function setPlaybackRate(rate: number) {
  AudioPlayer.playbackRate = rate
  if (AudioPlayer._audioContext) AudioPlayer._audioContext.playbackRate = rate
}

/** Stops the player and gives it up. */
export function destroyAudio() {
  autoplayPending = false
  clearTimeout(seekGuardTimer)
  clearTimeout(loadTimer)
  if (!AudioPlayer._audioContext) return
  AudioPlayer._audioContext.destroy()
  Object.assign(AudioPlayer, atRest)
  log('音频已销毁，状态已重置')
}

/** Marks the player as somebody's. */
export function setAudioSource(recordId: number, source: string) {
  AudioPlayer.playAudioRecordId = recordId
  AudioPlayer.source = source
}

/** A recording would hear it. */
function refusesToPlay(): boolean {
  if (recordingStatus.value === 'idle') return false
  error('录音进行中，无法播放音频')
  showAppToast({ title: translate('store.audio.recordingInProgress'), duration: 3000 })
  return true
}

async function start(player: SoundPlayer, failure: string) {
  Object.assign(AudioPlayer, { isPlaying: true, isPaused: false })
  player.playbackRate = AudioPlayer.playbackRate
  if ((await player.play()) || player !== AudioPlayer._audioContext) return
  error(failure, 'the phone refuses')
  endJump()
  noteStop()
  showAppToast({ title: translate('store.audio.playFailed') })
}

function noteStop() {
  Object.assign(AudioPlayer, { isPlaying: false, isPaused: true, isWaiting: false })
}

function jump(player: SoundPlayer, position: number) {
  player.seek(position)
  AudioPlayer.currentTime = position
}

function jumpToStart() {
  const { _audioContext: player, startTime } = AudioPlayer
  if (!player || startTime <= 0) return
  jump(player, startTime)
  AudioPlayer.startTime = 0
}

function endJump() {
  clearTimeout(seekGuardTimer)
  AudioPlayer._isChanging = false
}

function follow(player: SoundPlayer, event: SoundEvent, errMsg: string) {
  switch (event) {
    case 'canplay':
      Object.assign(AudioPlayer, { isCanplay: true, duration: player.duration, isLoading: false })
      jumpToStart()
      if (autoplayPending) void start(player, 'onCanplay 后播放失败:')
      autoplayPending = false
      break
    case 'play':
      Object.assign(AudioPlayer, { isPlaying: true, isPaused: false, isPlayEnd: false })
      keepRate(player)
      break
    case 'waiting':
    case 'playing':
      AudioPlayer.isWaiting = event === 'waiting'
      break
    case 'pause':
      if (!AudioPlayer._isChanging) noteStop()
      break
    case 'ended':
      noteStop()
      Object.assign(AudioPlayer, { isPlayEnd: true, currentTime: 0 })
      break
    case 'timeupdate':
      // After a jump, Safari says only by this that the sound goes on.
      if (player.currentTime > AudioPlayer.currentTime) AudioPlayer.isWaiting = false
      if (AudioPlayer.duration <= 0) AudioPlayer.duration = player.duration
      if (AudioPlayer._isChanging) break
      AudioPlayer.currentTime = player.currentTime
      keepRate(player)
      break
    case 'error':
      error('音频播放错误:', errMsg)
      void recover(player, errMsg)
  }
}

/** Phones forget the rate when something else was heard in between. */
function keepRate(player: SoundPlayer) {
  const { playbackRate } = AudioPlayer
  if (Math.abs(player.playbackRate - playbackRate) > 0.02) player.playbackRate = playbackRate
}

/** Signed addresses expire, also in the middle of a long recording: it goes on from a new one. */
async function recover(player: SoundPlayer, errMsg: string) {
  const { isCanplay, isPlaying, currentTime, startTime, source } = AudioPlayer
  const wantsToPlay = isPlaying || autoplayPending
  autoplayPending = false
  noteStop()
  Object.assign(AudioPlayer, { isCanplay: false, isLoading: true })
  const fresh = await renewedAddress(player, source)
  if (player !== AudioPlayer._audioContext) return
  if (fresh) {
    autoplayPending ||= wantsToPlay
    AudioPlayer.startTime = isCanplay ? currentTime : startTime
    player.src = fresh
    limitLoad()
    return
  }
  const isUnplayable = await player.isUnplayable()
  if (player === AudioPlayer._audioContext) giveUp(isUnplayable ? unplayable : errMsg)
}

function giveUp(errMsg: string) {
  autoplayPending = false
  AudioPlayer.isLoading = false
  const reason = refusals.find(([words]) => errMsg.includes(words))?.[1]
  showAppToast(
    reason
      ? { title: translate(reason), duration: 3000 }
      : { title: translate('store.audio.playFailed') },
  )
}

const unplayable = 'the browser does not know the format'

/** Why a sound doesn't play, by words of the phone. */
const refusals = [
  [unplayable, 'store.audio.unknownFormat'],
  ['Permission Denial', 'store.audio.permissionDenied'],
  ['SecurityException', 'store.audio.securityException'],
] as const

async function renewedAddress(player: SoundPlayer, owner: string) {
  if (!isWebAddress(player.src) || performance.now() < nextRenewal) return ''
  nextRenewal = performance.now() + renewalPause
  return renewSoundAddress(player.src, owner)
}
