import type { Form, Question } from '../data/agentInteractions.ts'
import { objectList, textList, texts, type JsonObject } from '../json.ts'

const longestAnswer = 4000

/** The answer as people gave it; undefined when it doesn't fit what was asked. */
export function readAnswer({ forms }: Question, payload: JsonObject): JsonObject | undefined {
  if (!Array.isArray(forms)) return readField(forms, payload)
  const given = objectList(payload, 'answers')
  const answers = forms.flatMap((form) => {
    const [own, ...more] = given.filter((one) => one.question_id === form.id)
    const read = own && more.length === 0 ? readField(form, own) : undefined
    return read ? [{ question_id: form.id, ...read }] : []
  })
  const areAll = answers.length === forms.length && given.length === forms.length
  return areAll ? { answers } : undefined
}

function readField(form: Form, given: JsonObject): JsonObject | undefined {
  const { mode, options = [], least = 1, most = 1, allowsOther } = form
  const { text } = texts(given, 'text')
  const ids = 'option_ids' in given ? textList(given, 'option_ids') : []
  if (!ids || [...text].length > longestAnswer) return undefined
  if (mode === 'text') return ids.length === 0 && text.trim() ? { text } : undefined

  const known = new Set([...options.map(({ id }) => id), ...(allowsOther ? ['other'] : [])])
  const isSound =
    new Set(ids).size === ids.length &&
    ids.every((id) => known.has(id)) &&
    ids.length >= (mode === 'single' ? 1 : least) &&
    ids.length <= (mode === 'single' ? 1 : most)
  const hasOther = ids.includes('other')
  if (!isSound || (hasOther && !text.trim())) return undefined
  return { option_ids: ids, ...(hasOther && { text }) }
}

/** What the app sends for an answer that nobody has to give. */
const noAnswer = '（选填，用户未填写）'

/** Each question with what somebody answered, in words. */
export function answersIn({ title, forms }: Question, answer: JsonObject) {
  if (!Array.isArray(forms)) return [{ id: '', title, ...saidIn(forms, answer) }]
  const given = objectList(answer, 'answers')
  return forms.map((form) => {
    const own = given.find((one) => one.question_id === form.id) ?? {}
    return { id: form.id, title: form.title, ...saidIn(form, own) }
  })
}

function saidIn({ options = [] }: Form, answer: JsonObject) {
  const { text } = texts(answer, 'text')
  const ids = textList(answer, 'option_ids') ?? []
  const labels = ids.flatMap((id) =>
    options.flatMap((option) => (option.id === id ? option.label : [])),
  )
  return { ids, said: [...labels, text === noAnswer ? '' : text.trim()].filter(Boolean) }
}
