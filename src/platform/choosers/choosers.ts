import { asFailure, type Failure } from '../failure'
import { ignoreSecondTap } from '../secondTap'
import { showToast } from '../surfaces/toast'
import { systemText } from '../systemTexts'
import type { Text } from '@/texts'
import { keepFiles, keepReadableFiles, type ChosenFile } from './keepFiles'
import { hasCameraApp, pickFiles } from './systemPicker'
import { takePhoto } from './takePhoto'

export interface Choice {
  /** In the order of the picker; none after a failure. */
  files: ChosenFile[]
  /** Code 1101001: the user closed the chooser. 1101005: the user refused the camera. */
  failure?: Failure
}

const cancelled: Failure = { errCode: 1101001, errMsg: 'choose:fail cancel' }

/** Any files, or only pictures. */
export function chooseFiles(count: number, type: 'all' | 'image' = 'all'): Promise<Choice> {
  const accept = type === 'image' ? 'image/*' : ''
  return choose(count, () => pickFiles({ accept, multiple: count > 1 }))
}

export function choosePictures(count: number, source: 'album' | 'camera'): Promise<Choice> {
  if (source === 'album') return chooseFiles(count, 'image')
  return choose(1, hasCameraApp ? () => pickFiles({ accept: 'image/*', camera: true }) : takePhoto)
}

export interface Selection {
  files: ChosenFile[]
  /** The names of those that the phone couldn't keep. */
  refused: string[]
}

/**
 * Any files, or one video of the album. `select` says which of them are wanted: the others are never
 * copied. One that can't be read keeps no other from it.
 */
export async function chooseSome(
  type: 'all' | 'video',
  select: (picked: File[]) => File[],
): Promise<Selection> {
  ignoreSecondTap()
  const isVideo = type === 'video'
  const picked = await pickFiles({ accept: isVideo ? 'video/*' : '', multiple: !isVideo })
  return keepReadableFiles(select(picked))
}

async function choose(count: number, pick: () => Promise<File[]>): Promise<Choice> {
  ignoreSecondTap()
  try {
    const picked = await pick()
    if (picked.length === 0) return { files: [], failure: cancelled }
    if (picked.length > count) showToast({ title: systemText(onlyTheFirst, { count }) })
    return { files: await keepFiles(picked.slice(0, count)) }
  } catch (reason) {
    return { files: [], failure: asFailure(reason) }
  }
}

const onlyTheFirst: Text = [
  '最多可选 {count} 个，已选取前 {count} 个',
  '最多可選 {count} 個，已選取前 {count} 個',
  'You can choose up to {count}. The first {count} were taken.',
  '選択できるのは{count}件までです。最初の{count}件を選択しました。',
]
