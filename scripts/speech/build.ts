import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { market } from '../../service/speech/market.ts'
import { textIn, type Locale } from '../../src/texts.ts'
import { home } from '../home.mjs'
import { readings } from './readings.ts'

/**
 * `npm run speech` speaks the sample meeting anew, into `service/speech/sounds/`, and notes when each
 * sentence begins and ends. It needs the programs espeak-ng and ffmpeg.
 */
const target = join(home, 'service/speech/sounds')
const pause = 0.45

/** The options of a program stand in one text: only names of files may have blanks. */
function run(program: string, options: string, ...files: string[]) {
  return String(execFileSync(program, [...options.split(' '), ...files]))
}

/** A voice for each speaker; the higher number is the higher voice. */
const voices: [name: string, Locale, voice: string, wordsPerMinute: number][] = [
  ['zh', 'zh-CN', 'cmn-latn-pinyin', 165],
  ['en', 'en-US', 'en-us', 155],
  ['ja', 'ja-JP', 'ja', 150],
]
const speakers = [
  { variant: 'female3', pitch: 60 },
  { variant: 'male3', pitch: 40 },
]

const lines = market.chapters.flatMap((chapter) => chapter.lines)
const folder = mkdtempSync(join(tmpdir(), 'speech-'))
const times: Record<string, number[][]> = {}

for (const [name, locale, voice, speed] of voices) {
  let clock = 0
  const files = lines.map(([speaker, words], index) => {
    const said = name === 'ja' ? (readings[index] ?? '') : textIn(locale, words)
    const { variant = '', pitch = 50 } = speakers[speaker] ?? {}
    const raw = join(folder, 'raw.wav')
    run('espeak-ng', `-v ${voice}+${variant} -p ${pitch} -s ${speed} -w`, raw, said)

    const file = join(folder, `${name}${index}.wav`)
    const trim = 'silenceremove=start_periods=1:start_threshold=-50dB'
    const filter = `${trim},areverse,${trim},areverse,apad=pad_dur=${pause}`
    run('ffmpeg', '-v error -y -i', raw, '-af', filter, '-ar', '22050', file)
    const begin = clock
    clock += Number(run('ffprobe', '-v error -show_entries format=duration -of csv=p=0', file))
    return { file, span: [begin, clock - pause].map((seconds) => Math.round(seconds * 1000)) }
  })
  times[name] = files.map(({ span }) => span)

  const list = join(folder, 'list.txt')
  writeFileSync(list, files.map(({ file }) => `file '${file}'\n`).join(''))
  const sound = ['-ac', '1', '-b:a', '24k', '-map_metadata', '-1', join(target, `${name}.mp3`)]
  run('ffmpeg', '-v error -y -f concat -safe 0 -i', list, ...sound)
}

// A film for those who import one: its picture stands still.
const picture = join(home, 'service/images/teams/harbour.png')
const [, end = 0] = times.en?.at(-1) ?? []
const sound = join(target, 'en.mp3')
const look = '-vf scale=160:-2,format=yuv420p -c:v libx264 -g 60'
const film = `-t ${end / 1000} ${look} -c:a aac -b:a 24k -movflags +faststart`
const files = ['-i', sound, ...film.split(' '), join(target, 'film.mp4')]
run('ffmpeg', '-v error -y -loop 1 -framerate 1 -i', picture, ...files)

writeFileSync(join(target, 'times.json'), `${JSON.stringify(times)}\n`)
rmSync(folder, { recursive: true })
