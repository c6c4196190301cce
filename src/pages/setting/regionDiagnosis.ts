/*
 * Turns a region decision into labelled text rows for display and offers a one-line legend of how
 * the score is made up. The numbers in the legend and the UTC+8 check come from the shared region
 * constants, while the rows only report the decision that is passed in, plus the login region
 * found in storage.
 */
import {
  cnRegionScore,
  mainlandRegionThreshold,
  otherZhLanguageScore,
  uncertainRegionThreshold,
  utc8TimezoneOffset,
  utc8TimezoneScore,
  zhCnLanguageScore,
  zhHansLanguageScore,
  type RegionDecision,
} from '@/common/region'
import { storedText } from '@/common/storedText'

/**
 * Keyed by the type of matchedRule, so a rule added there fails the type check until it has a
 * label here.
 */
const ruleNames: Record<RegionDecision['matchedRule'], string> = {
  'non-mainland-chinese-region': '港澳台优先判为国际',
  'clear-mainland': '明确大陆',
  uncertain: '部分信号，不确定',
  'clear-international': '明确国际',
}

/**
 * Scores and thresholds follow the constants, but the conditions between them are plain text: a
 * change to the order or logic of the rules has to be repeated here by hand.
 */
export const scoringRule =
  `评分：UTC+8 +${utc8TimezoneScore}；CN +${cnRegionScore}；` +
  `zh-CN/zh-Hans-CN +${zhCnLanguageScore}；zh-Hans +${zhHansLanguageScore}；` +
  `其他中文 +${otherZhLanguageScore}。` +
  `明确大陆：总分 ≥${mainlandRegionThreshold} 或 CN + UTC+8；` +
  `不确定：出现 CN、UTC+8 或总分 ≥${uncertainRegionThreshold}，` +
  `其中 CN/总分 ≥${uncertainRegionThreshold} 默认大陆，否则默认国际；` +
  'HK/MO/TW 默认国际，处于 UTC+8 时保留登录地区切换。'

/** What spoke for the region, by label. */
export function regionDiagnosticRows(decision: RegionDecision): [label: string, value: string][] {
  const { matchedRule, timezoneOffset: offset } = decision
  const choice = storedText('login_region')
  // Empty texts are shown as "(空)". The scores below go through String instead, so that a score of
  // 0 still reads "0".
  const textRows = ['systemLocale', 'appLocale', 'primaryLocale', 'localeRegion'] as const
  const scoreRows = ['timezoneScore', 'regionScore', 'languageScore', 'score'] as const
  return [
    ['region', decision.region],
    ['source', decision.source],
    ['confidence', decision.confidence],
    ['showSwitch', String(decision.showSwitch)],
    ['login_region 缓存', ['mainland', 'international'].includes(choice) ? choice : '(未设置)'],
    ['matchedRule', `${matchedRule}（${ruleNames[matchedRule]}）`],
    ...textRows.map((name): [string, string] => [name, decision[name] || '(空)']),
    ['timezoneOffset', offset === utc8TimezoneOffset ? `${offset}（UTC+8）` : String(offset)],
    ...scoreRows.map((name): [string, string] => [name, String(decision[name])]),
  ]
}
