import type { Region } from '@/config/hosts'
import { readStorage, writeStorage } from '@/platform/storage'
import { systemInfo, timezoneOffset } from '@/platform/system'
import { storedLocale } from '@/platform/systemTexts'
import { readServerChoice, storeServerChoice } from './serverChoice'
import { storedText } from './storedText'

/** Which of the two backends serves this phone, and what spoke for it. */
export interface RegionDecision extends RegionRule {
  /** "manual": the user's own choice took the place of the detected region. */
  source: 'auto' | 'manual'
  /** The sum of the three scores. */
  score: number
  timezoneScore: number
  regionScore: number
  languageScore: number
  systemLocale: string
  appLocale: string
  /** The one of the two that was judged. */
  primaryLocale: string
  /** Its last part, in upper case: "CN", but also "HANS". */
  localeRegion: string
  /** UTC minus local time in minutes. */
  timezoneOffset: number
}

interface RegionRule {
  region: Region
  confidence: 'clear' | 'uncertain'
  /** The login page offers the other region. */
  showSwitch: boolean
  matchedRule:
    'uncertain' | 'non-mainland-chinese-region' | 'clear-mainland' | 'clear-international'
}

export const utc8TimezoneOffset = -480
export const utc8TimezoneScore = 20
export const cnRegionScore = 35
export const zhCnLanguageScore = 20
export const zhHansLanguageScore = 12
export const otherZhLanguageScore = 8
export const uncertainRegionThreshold = 40
export const mainlandRegionThreshold = 70

const unlockedKey = 'login_region_switch_unlocked'
/** The stored region is that of the login. Older versions of the app kept another choice beside it. */
const keptKey = 'login_region_kept'

/** Worked out anew at every call: the phone's language, its time zone or the choice may change. */
export function currentRegion(): Region {
  return resolveLoginRegion().region
}

/**
 * The user's choice counts only where the phone leaves a doubt or the switch was unlocked. A login
 * stays at its server, wherever the user travels: no other one knows it.
 */
export function resolveLoginRegion(): RegionDecision {
  const detected = detectRegion()
  const choice = readServerChoice('login_region')
  const isChosen = choice === 'mainland' || choice === 'international'
  if (detected.confidence === 'clear' && !isRegionSwitchUnlocked()) {
    const isKept = readStorage(keptKey) === true && storedText('token') !== ''
    return isChosen && isKept ? { ...detected, region: choice } : detected
  }
  if (isChosen) return { ...detected, region: choice, source: 'manual', showSwitch: true }
  return { ...detected, showSwitch: detected.showSwitch || isRegionSwitchUnlocked() }
}

/** For a login that the server of this region has just given or accepted. */
export function keepRegion(region = currentRegion()) {
  writeStorage(keptKey, true)
  storeServerChoice('login_region', region)
}

export function isRegionSwitchUnlocked(): boolean {
  return readStorage(unlockedKey) === true
}

/** From now on the login page always offers the switch. The region stays as it is. */
export function unlockRegionSwitch() {
  if (isRegionSwitchUnlocked()) return
  storeServerChoice('login_region', currentRegion())
  writeStorage(unlockedKey, true)
}

export function detectRegion(): RegionDecision {
  const { osLanguage, language } = systemInfo()
  const systemLocale = osLanguage || language
  const appLocale = storedLocale() ?? ''
  const primaryLocale = systemLocale || appLocale
  const tag = primaryLocale.trim().replace('_', '-').replace('_', '-')
  const localeRegion = tag.includes('-') ? tag.slice(tag.lastIndexOf('-') + 1).toUpperCase() : ''
  const offset = timezoneOffset()

  const timezoneScore = offset === utc8TimezoneOffset ? utc8TimezoneScore : 0
  const regionScore = localeRegion === 'CN' ? cnRegionScore : 0
  const languageScore = scoreOfLanguage(tag.toLowerCase())
  const score = timezoneScore + regionScore + languageScore

  return {
    ...ruleFor(localeRegion, offset === utc8TimezoneOffset, score),
    source: 'auto',
    score,
    timezoneScore,
    regionScore,
    languageScore,
    systemLocale,
    appLocale,
    primaryLocale,
    localeRegion,
    timezoneOffset: offset,
  }
}

function scoreOfLanguage(tag: string): number {
  const speaks = (language: string) => tag === language || tag.startsWith(`${language}-`)
  if (speaks('zh-cn') || speaks('zh-hans-cn')) return zhCnLanguageScore
  if (speaks('zh-hans')) return zhHansLanguageScore
  return speaks('zh') ? otherZhLanguageScore : 0
}

function ruleFor(localeRegion: string, isUtc8: boolean, score: number): RegionRule {
  if (['HK', 'MO', 'TW'].includes(localeRegion)) {
    return isUtc8
      ? uncertain('international')
      : clear('international', 'non-mainland-chinese-region')
  }
  const isCn = localeRegion === 'CN'
  if (score >= mainlandRegionThreshold || (isCn && isUtc8)) {
    return clear('mainland', 'clear-mainland')
  }
  if (isCn || score >= uncertainRegionThreshold) return uncertain('mainland')
  return isUtc8 ? uncertain('international') : clear('international', 'clear-international')
}

function clear(region: Region, matchedRule: RegionRule['matchedRule']): RegionRule {
  return { region, confidence: 'clear', showSwitch: false, matchedRule }
}

function uncertain(region: Region): RegionRule {
  return { region, confidence: 'uncertain', showSwitch: true, matchedRule: 'uncertain' }
}
