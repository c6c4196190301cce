/*
 * Serves the lexicons of a space, for single people and for teams. Both sets of routes lead to the
 * same handlers, which take the space from the asker, so an id from another space is answered as
 * not found. Adding and changing share one reader that cleans and limits the input before anything
 * is stored. Preparing turns a lexicon into a vocabulary with an id made from its contents, and
 * releasing drops that again. Vocabularies go when their space ends.
 */
import { createHash } from 'node:crypto'
import { api, teamApi } from '../api.ts'
import { findLexicon, lexicons, lexiconsOf, newLexicon, type Lexicon } from '../data/lexicons.ts'
import { onSpaceEnd } from '../data/spaces.ts'
import type { Asker } from '../data/tokens.ts'
import { amount, texts, type JsonObject } from '../json.ts'
import { pageOf } from '../paging.ts'
import { Refusal, refusals, refuse } from '../refusals.ts'
import { table, type World } from '../world.ts'

const mostLexicons = 10
const mostWords = { personal: 100, team: 300 }
const longestTitle = 100
/** A Chinese character counts as two. */
const longestWord = 20

interface Request {
  world: World
  asker: Asker
  params: { id: string }
  query: Record<string, string | undefined>
  body: JsonObject
}

/**
 * For routes without an id in their path.
 */
type ListRequest = Omit<Request, 'params'>

api.get('/api/hot-words', list)
api.post('/api/hot-words', add)
api.post('/api/hot-words/asr-vocabulary', prepare)
api.delete('/api/hot-words/asr-vocabulary/:id', release)
api.put('/api/hot-words/:id', change)
api.delete('/api/hot-words/:id', remove)
api.put('/api/hot-words/:id/default', makeDefault)

teamApi.get('/api/team/hot-words', list)
teamApi.post('/api/team/hot-words', add)
teamApi.post('/api/team/hot-words/asr-vocabulary', prepare)
teamApi.delete('/api/team/hot-words/asr-vocabulary/:id', release)
teamApi.put('/api/team/hot-words/:id', change)
teamApi.delete('/api/team/hot-words/:id', remove)
teamApi.put('/api/team/hot-words/:id/default', makeDefault)

function list({ world, asker, query }: ListRequest) {
  return pageOf(lexiconsOf(world, asker.space).map(answerFor), query)
}

/**
 * The app gets the words as one string under "word", the name that a change also reads. Adding
 * reads "words" instead.
 */
function answerFor({ id, title, words, isDefault }: Lexicon) {
  return { id: Number(id), title, word: words.join(','), is_default: isDefault ? 1 : 0 }
}

function add({ world, asker, body }: ListRequest) {
  const given = readLexicon(asker, texts(body, 'title', 'words'))
  if (given instanceof Refusal) return given
  // Counted after the input is read, so a faulty eleventh lexicon is refused for its form and not
  // for the number.
  if (lexiconsOf(world, asker.space).length >= mostLexicons) return tooManyLexicons
  return { item: answerFor(newLexicon(world, { ...given, space: asker.space })) }
}

function change({ world, asker, params, body }: Request) {
  const lexicon = findLexicon(world, asker.space, params.id)
  if (!lexicon) return refusals.notFound
  const { title, word: words } = texts(body, 'title', 'word')
  const given = readLexicon(asker, { title, words })
  if (given instanceof Refusal) return given
  // The order matters: the new title and words replace the old ones, while id, space and default
  // flag stay as they were.
  lexicons(world).put({ ...lexicon, ...given })
}

function readLexicon({ membership }: Asker, given: { title: string; words: string }) {
  const title = given.title.trim()
  // Blank parts vanish, as flatMap drops an empty array: "Lena, Leon," gives two words, and " , "
  // gives none, which is refused below.
  const words = given.words.split(',').flatMap((word) => word.trim() || [])
  const most = membership ? mostWords.team : mostWords.personal
  if (!title || title.length > longestTitle || words.length === 0) return refusals.invalid
  return words.length > most || words.some((word) => lengthOf(word) > longestWord)
    ? tooMuchForRecognition
    : { title, words }
}

/**
 * Ten Chinese characters make 10 + 10 = 20 and just fit; an eleventh makes 22. Twenty Latin
 * letters also make 20.
 */
function lengthOf(word: string) {
  return word.length + (word.match(/[\u4e00-\u9fff]/g)?.length ?? 0)
}

function remove({ world, asker, params }: Request) {
  const lexicon = findLexicon(world, asker.space, params.id)
  if (!lexicon) return refusals.notFound
  // Another lexicon has to become the default before this one can go.
  if (lexicon.isDefault) return neededByRecordings
  lexicons(world).remove(lexicon.id)
}

function makeDefault({ world, asker, params }: Request) {
  const chosen = findLexicon(world, asker.space, params.id)
  if (!chosen) return refusals.notFound
  for (const lexicon of lexiconsOf(world, asker.space)) {
    // Compares the objects themselves, so findLexicon and lexiconsOf must give the same object for
    // a lexicon. With copies, none would count as chosen and the default would be lost.
    const isDefault = lexicon === chosen
    // Writes only lexicons whose flag changes: at a switch, the old default and the new one.
    if (isDefault !== lexicon.isDefault) lexicons(world).put({ ...lexicon, isDefault })
  }
}

/** A lexicon in the form that speech recognition reads, kept as long as recordings use it. */
interface Vocabulary {
  id: string
  space: string
}

const vocabularies = table<Vocabulary>('vocabularies')

onSpaceEnd((world, ended) => vocabularies(world).removeWhere(({ space }) => space === ended))

function prepare({ world, asker, body }: ListRequest) {
  const lexicon = findLexicon(world, asker.space, String(amount(body, 'lexicon_id')))
  if (!lexicon) return refusals.notFound
  // The title is left out, so a new name keeps the vocabulary. The lexicon's id is in, so equal
  // words in two lexicons, perhaps of different spaces, don't share one that either could release.
  const contents = JSON.stringify([lexicon.id, lexicon.words])
  const id = `voc_${createHash('sha256').update(contents).digest('hex').slice(0, 24)}`
  // Has to be asked before the put below, after which every id is known.
  const isKnown = vocabularies(world).get(id) !== undefined
  vocabularies(world).put({ id, space: asker.space })
  return { vocabulary_id: id, cached: isKnown }
}

/**
 * An unknown id, or one from another space, changes nothing and is no error.
 */
function release({ world, asker, params }: Request) {
  // Another recording with the same words may have released it already.
  if (vocabularies(world).get(params.id)?.space === asker.space)
    vocabularies(world).remove(params.id)
}

const tooManyLexicons = refuse(400, [
  `最多可创建${mostLexicons}组词库`,
  `最多可建立${mostLexicons}組詞庫`,
  `Up to ${mostLexicons} word libraries are possible`,
  `単語辞書は${mostLexicons}個まで作成できます`,
])

const tooMuchForRecognition = refuse(400, [
  '热词过多或过长',
  '熱詞過多或過長',
  'There are too many words, or some are too long',
  '単語が多すぎるか、長すぎます',
])

const neededByRecordings = refuse(400, [
  '预设词库不能删除',
  '預設詞庫無法刪除',
  'The default word library can’t be deleted',
  'デフォルトの単語辞書は削除できません',
])
