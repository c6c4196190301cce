import type { Region } from '@/config/hosts'

/** What the user finds under "Mine" in the personal space, in the order of the screen. */
export const mineShortcuts = [
  { type: 'qa', icon: 'home-1.png' },
  { type: 'share', icon: 'home-2.png' },
  { type: 'desktopWidget', icon: 'home-3.png' },
  { type: 'web', icon: 'home-4.png' },
] as const

const mineMenuGroups = [
  [
    { type: 'keywords', icon: 'ciku' },
    { type: 'notice', icon: 'xiaoxi' },
    { type: 'integrationSettings', icon: 'jichengshezhi' },
    { type: 'recordingSettings', icon: 'gaojishezhi' },
  ],
  [
    { type: 'score', icon: 'dianzan' },
    { type: 'feedback', icon: 'jianyifankui' },
  ],
  [
    { type: 'tutorial', icon: 'gongnengjiaocheng' },
    { type: 'language', icon: 'yingyongshangdian' },
    { type: 'update', icon: 'gengxin' },
    { type: 'about', icon: 'guanyuwomen' },
  ],
] as const

type MenuEntry = (typeof mineMenuGroups)[number][number]
export type MineAction = MenuEntry['type'] | (typeof mineShortcuts)[number]['type']

/** Mainland Android has no store to rate the app in, and none of the services to integrate. */
export function menuGroupsFor(region: Region, osName: string): readonly MenuEntry[][] {
  const isMainland = region === 'mainland'
  const isHidden = ({ type }: MenuEntry) =>
    isMainland && (type === 'integrationSettings' || (type === 'score' && osName === 'android'))
  return mineMenuGroups.map((group) => group.filter((entry: MenuEntry) => !isHidden(entry)))
}
