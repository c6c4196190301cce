/** What makes an m4a file of a recording does so with the sound of a video. */
export { convertWavToM4aAsync as extractAudioFromVideoAsync } from './ts-utils'
