import { idInPath } from '../ids'
import {
  coerceBoolean,
  coerceString,
  finiteNumberOr,
  jsonField,
  listOf,
  recordOf,
  type ReadBy,
} from '../json'
import { apiRequest, type ApiResponse } from '../request'

/** Each space has lexicons of its own. */
export type HotWordScope = 'personal' | 'team'

/** Words that the speech recognition should expect. */
export type Lexicon = ReadBy<typeof readLexicon>
export const readLexicon = recordOf({
  id: finiteNumberOr,
  title: coerceString,
  /** Its words, joined by ",". */
  word: coerceString,
  /** New recordings use it. */
  is_default: (value) => Number(value) === 1 || coerceBoolean(value),
})

/** Those of an answer that lists them. */
export const readLexicons = (data: unknown) => listOf(readLexicon)(jsonField(data, 'list'))

export function hotWordsPath(scope: HotWordScope): string {
  return scope === 'team' ? 'api/team/hot-words' : 'api/hot-words'
}

/** Without a token, the request has that of the current space. */
function lexiconAuthHeader(token?: string): Record<string, string> | undefined {
  return token === undefined ? undefined : { Authorization: token && `Bearer ${token}` }
}

export function listLexicons(
  page: number,
  page_size: number,
  scope: HotWordScope,
  token?: string,
): Promise<ApiResponse> {
  return apiRequest({
    url: hotWordsPath(scope),
    method: 'GET',
    data: { page, page_size },
    header: lexiconAuthHeader(token),
  })
}

/** Makes the words of a lexicon known to the speech recognition, until they are released. */
export function prepareVocabulary(
  body: { lexicon_id: number },
  scope: HotWordScope,
  token?: string,
): Promise<ApiResponse> {
  return apiRequest({
    url: `${hotWordsPath(scope)}/asr-vocabulary`,
    method: 'POST',
    data: body,
    header: lexiconAuthHeader(token),
  })
}

export function releaseVocabulary(
  vocabularyId: string,
  scope: HotWordScope,
  token?: string,
): Promise<ApiResponse> {
  return apiRequest({
    url: `${hotWordsPath(scope)}/asr-vocabulary/${idInPath(vocabularyId)}`,
    method: 'DELETE',
    header: lexiconAuthHeader(token),
  })
}

/** What the user writes: the words are joined by ",". */
export interface LexiconText {
  title: string
  words: string
}

export function createLexicon(text: LexiconText, scope: HotWordScope): Promise<ApiResponse> {
  return apiRequest({ url: hotWordsPath(scope), method: 'POST', data: text })
}

export function updateLexicon(
  id: number,
  { title, words }: LexiconText,
  scope: HotWordScope,
): Promise<ApiResponse> {
  return apiRequest({
    url: `${hotWordsPath(scope)}/${id}`,
    method: 'PUT',
    data: { title, word: words },
  })
}

export function deleteLexicon(id: number, scope: HotWordScope): Promise<ApiResponse> {
  return apiRequest({ url: `${hotWordsPath(scope)}/${id}`, method: 'DELETE' })
}

/** New recordings of the space then use it. */
export function setDefaultLexicon(id: number, scope: HotWordScope): Promise<ApiResponse> {
  return apiRequest({ url: `${hotWordsPath(scope)}/${id}/default`, method: 'PUT' })
}
