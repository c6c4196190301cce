import { foldWidth, type Locale } from '../../src/texts.ts'

const segmenters = new Map<Locale, Intl.Segmenter>()

function segmenter(locale: Locale) {
  const known = segmenters.get(locale) ?? new Intl.Segmenter(locale, { granularity: 'word' })
  segmenters.set(locale, known)
  return known
}

/** In characters. Behind that, the time that words take grows with the square of their number. */
const mostRead = 20_000

/** The words of a text in small letters and one width, each once. */
export function wordsIn(text: string, locale: Locale): Set<string> {
  const words = new Set<string>()
  const beginning = foldWidth(text.slice(0, mostRead))
  for (const { segment, isWordLike } of segmenter(locale).segment(beginning)) {
    if (isWordLike) words.add(segment.toLowerCase())
  }
  return words
}

/** The words of a question that tell what it is about. */
export function tellingWords(question: string, locale: Locale): Set<string> {
  const words = [...wordsIn(question, locale)]
  return new Set(words.filter((word) => !emptyWords.has(word) && !isJapaneseGrammar(word)))
}

/** Japanese writes what connects its words, and much that stands for nothing, in these letters only. */
function isJapaneseGrammar(word: string) {
  return /^\p{Script=Hiragana}+$/u.test(word)
}

/** Makes "stalls" and "stall" one word. */
export function stemOf(word: string) {
  if (!/^[a-z]{4,}$/.test(word)) return word
  return word.replace(/(?:e?s|ed|ing)$/, '').replace(/[ey]$/, '')
}

/** They stand in every question, whatever it is about. */
const emptyWords = new Set(
  `a about after all also am an and any anyone anything are as at be been before being but by can could
  did discuss discussed do does doing don't done else find for from get give had has have he her here
  him his how i i'd i'm if in into is it it's its know let like long many may me mention mentioned more
  most much my need needs no not of on one or other our please record recorded recording recordings
  said say saying says search shall she should show so some somebody someone something speak speaker
  take taken takes taking  talk talked talking tell than thank thanks that that's the their them then there there's these they
  thing things this those to told too up us very want was we were what what's when where which while who
  who's whom whose why will with would yes you your
  的 了 是 在 有 和 与 與 或 也 都 就 很 吗 嗎 呢 吧 啊 我 你 您 他 她 它 们 們 我们 我們 你们 你們 他们 他們 大家
  这 這 那 这个 這個 那个 那個 这些 這些 那些 这里 這裡 哪 哪个 哪個 哪些 哪里 哪裡 什么 什麼 怎么 怎麼 怎么样 怎麼樣
  为什么 為什麼 谁 誰 多少 几 幾 什么时候 什麼時候 说 說 说了 說了 说过 說過 讲 講 讲了 講了 谈 談 谈到 談到 提到
  关于 關於 告诉 告訴 请 請 请问 請問 帮 幫 一下 查 找 录音 錄音 里 裡 中 要 想 能 会 會 可以 不 没有 沒有 到 对 對
  把 被 给 給 让 讓 从 從 个 個 次 人 时候 時候 时 時 内容 內容 办 辦 用
  何 誰 話 言 教 私 録音 内容 人 方 事 物 時 中 件`.split(/\s+/),
)
