import { asFailure, type Failure } from '../failure'
import { readFile } from '../files/files'
import { mediaDuration } from '../media/soundTrack'
import { ignoreSecondTap } from '../secondTap'
import { showToast } from '../surfaces/toast'
import { systemText } from '../systemTexts'
import type { Text } from '@/texts'
import { keepFiles, type ChosenFile } from './keepFiles'
import { hasCameraApp, pickFiles } from './systemPicker'
import { takePhoto } from './takePhoto'

export interface ChosenVideo extends ChosenFile {
  /** In seconds; 0 when the file doesn't tell. */
  duration: number
}

export interface Choice<Chosen = ChosenFile> {
  /** In the order of the picker; none after a failure. */
  files: Chosen[]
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

/** One video from the album, as it is. */
export async function chooseVideo(): Promise<Choice<ChosenVideo>> {
  const { files, failure } = await choose(1, () => pickFiles({ accept: 'video/*' }))
  const videos = files.map(async (file) => {
    return { ...file, duration: await mediaDuration(await readFile(file.path)) }
  })
  return { files: await Promise.all(videos), failure }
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
