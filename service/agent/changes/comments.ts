/*
 * Drafts and applies changes to the comments of a recording. A draft holds the comment as it was
 * and a patch that refers to it by a small number; applying the change resolves that number to the
 * stored comment's id again. In between, the comment's text serves to notice whether somebody has
 * changed it.
 */
import { textIn, type Text } from '../../../src/texts.ts'
import { addMark, changeMark, marks, type Mark } from '../../data/marks.ts'
import { objectList, texts, type JsonObject } from '../../json.ts'
import { oneOf, quotesFrom, type Change, type Draft, type Editor, type Scene } from './scene.ts'
import { ticked } from './transcript.ts'

/** Comments stand under the name of whoever has the assistant write them. */
export const commentsEditor: Editor = {
  draft(scene, operation, version) {
    const quoted = (text: string) => textIn(scene.record.language, quotation, { text })
    const [answered, own] = [commentsIn(scene), commentsIn(scene, scene.asker.account.id)]
    if (operation === 'create_comment') {
      const [quote] = quotesFrom(scene, 1, version)
      const patch = quote && { content: quoted(quote.text), mark_time: Math.round(quote.begin) }
      return patch && { before: { items: [] }, patch }
    }
    // Only comments without a parent can be answered, so replies never nest. Without one there is
    // no draft.
    if (operation === 'reply') {
      const parent = oneOf(
        answered.filter((mark) => !mark.parent),
        version,
      )
      const content = textIn(scene.record.language, oneOf(replies, version) ?? replies[0])
      return parent && draftFor(scene, parent, (id) => ({ content, parent_id: id }))
    }
    // Any other operation edits one of the asker's own comments, whereas replies may go to
    // anybody's.
    const changed = oneOf(own, version)
    return (
      changed &&
      draftFor(scene, changed, (id) => ({ content: ticked(changed.content), comment_id: id }))
    )
  },
  // A new comment refers to nothing, so its text is always "". One that has been deleted gives
  // undefined, which differs from any text.
  touched: ({ world }, change) => {
    const id = commentIn(change)
    return id ? marks(world).get(id)?.content : ''
  },
  apply({ world, asker, record }, change) {
    const id = commentIn(change)
    const { content, comment_id, mark_time } = change.patch ?? {}
    // The same id plays two parts: with comment_id it names the comment to change, otherwise the
    // parent of a new one. For a comment of its own it is "" and left out.
    if (comment_id) return changeMark(world, asker, id, { content })
    const known = { audio_public_id: record.id, content, mark_time }
    return addMark(world, asker, { ...known, ...(id && { parent_public_id: id }) })
  },
}

const quotation: Text = ['“{text}”', '「{text}」', '“{text}”', '「{text}」']

const replies: [Text, Text] = [
  ['收到，谢谢！', '收到，謝謝！', 'Got it, thank you!', '承知しました。ありがとうございます。'],
  ['我来处理。', '我來處理。', 'I’ll take care of it.', '私が対応します。'],
]

/** The latest ones first. */
function commentsIn({ world, record }: Scene, account?: string) {
  return marks(world)
    .all()
    .filter((mark) => mark.record === record.id && (!account || mark.account === account))
    .toSorted((one, other) => other.createdAt - one.createdAt)
}

/** The app takes small numbers only for the ids of comments: they count in this change alone. */
function draftFor(
  { asker }: Scene,
  { id, content, account, time }: Mark,
  patchFor: (id: number) => JsonObject,
): Draft {
  const item = {
    id: 1,
    public_id: id,
    parent_id: null,
    content,
    can_edit: account === asker.account.id,
    mark_time: time,
  }
  return { before: { items: [item] }, patch: patchFor(item.id) }
}

/** The comment that it changes or answers; "" for a new one. */
function commentIn({ before, patch = {} }: Change) {
  // For example, a patch with comment_id 1 finds the item with id 1 and returns its public_id. A
  // new comment has neither number and no items, which gives "".
  const wanted = patch.comment_id ?? patch.parent_id
  const items = typeof before === 'string' ? [] : objectList({ ...before }, 'items')
  return texts(items.find(({ id }) => id === wanted) ?? {}, 'public_id').public_id
}
