/*
 * Makes one show for each kind of change, so that people can see a proposal by sending its name.
 * Playing it reads a scene from the place, has propose build the change and returns that as an
 * ask, with a thought as its only step. Nothing is changed here: that happens when a reply
 * approves the proposal.
 */
import type { Text } from '../../../src/texts.ts'
import type { ChangedModule } from '../../data/agentInteractions.ts'
import { propose, readerFor } from '../changes/proposals.ts'
import { saying } from '../goOn.ts'
import { replyTexts } from '../replyTexts.ts'
import { thoughtOf } from '../thoughts.ts'
import type { Show } from './show.ts'

/**
 * The pair of module and operation tells propose what to build; the name is both what people send
 * and the title of the proposal.
 */
type Kind = [module: ChangedModule, operation: string, name: Text]

/**
 * The order is that of the introduction, which also proposes the first entry as an example
 * question.
 */
const kinds: Kind[] = [
  ['summary', 'replace', ['重写总结', '重寫總結', 'Rewrite the summary', '要約の書き直し']],
  ['todos', 'create_todo', ['新建待办', '新增待辦', 'Add a to-do', 'タスクの追加']],
  ['todos', 'append_todos', ['新建多个待办', '新增多個待辦', 'Add to-dos', '複数タスクの追加']],
  [
    'todos',
    'accept_todos',
    ['采纳建议待办', '採納建議待辦', 'Accept suggested to-dos', 'タスク候補の採用'],
  ],
  ['todos', 'update_todo', ['修改待办', '修改待辦', 'Change a to-do', 'タスクの変更']],
  ['todos', 'update_todos', ['修改多个待办', '修改多個待辦', 'Change to-dos', '複数タスクの変更']],
  ['todos', 'set_status', ['切换待办状态', '切換待辦狀態', 'Tick off a to-do', 'タスクの状態変更']],
  ['todos', 'delete_todo', ['删除待办', '刪除待辦', 'Delete a to-do', 'タスクの削除']],
  ['mindmap', 'add_node', ['添加节点', '新增節點', 'Add a node', 'ノードの追加']],
  ['mindmap', 'rename_node', ['重命名节点', '重新命名節點', 'Rename a node', 'ノード名の変更']],
  ['mindmap', 'move_node', ['移动节点', '移動節點', 'Move a node', 'ノードの移動']],
  ['mindmap', 'delete_node', ['删除节点', '刪除節點', 'Delete a node', 'ノードの削除']],
  [
    'mindmap',
    'batch_nodes',
    ['修改多个节点', '修改多個節點', 'Change several nodes', '複数ノードの変更'],
  ],
  [
    'mindmap',
    'replace_tree',
    ['重画思维导图', '重畫心智圖', 'Redraw the mind map', 'マインドマップの描き直し'],
  ],
  [
    'transcript',
    'update_sentences',
    ['修改文字稿', '修改逐字稿', 'Change the transcript', '文字起こしの変更'],
  ],
  ['comments', 'create_comment', ['写评论', '寫評論', 'Write a comment', 'コメントの追加']],
  ['comments', 'reply', ['回复评论', '回覆評論', 'Answer a comment', 'コメントへの返信']],
  ['comments', 'update_comment', ['修改评论', '修改評論', 'Change a comment', 'コメントの変更']],
  ['title', 'rename', ['重命名录音', '重新命名錄音', 'Rename the recording', '録音名の変更']],
]

/** Every change that the assistant can propose, each to be seen before it is made. */
export const changeShows: Show[] = [
  ...kinds.map((kind) => changeShow(kind)),
  changeShow(
    ['title', 'rename', ['旧版确认', '舊版確認', 'An older confirmation', '旧形式の確認']],
    true,
  ),
]

/**
 * Because of the second parameter, kinds.map must call this through a function of its own: passed
 * directly, map would put the index in the flag's place.
 */
function changeShow([module, operation, name]: Kind, isOldForm?: boolean): Show {
  return {
    name,
    async play({ world, asker, place, locale, say }) {
      // No recording is named here, unlike when a proposal is made anew after a reply. Which one
      // was taken is known from scene.record.
      const look = await readerFor(world, asker, place)
      const title = say(name)
      const scene = look()
      const proposal = propose(scene, { title, module, operation, version: 0, isOldForm })
      // One text covers both cases: no scene to work on, and a scene in which this operation finds
      // nothing to change.
      if (!scene || !proposal) return saying(say(replyTexts.nothingToChange))
      const steps = [thoughtOf(scene.record, locale)]
      return { ...saying(''), steps, asks: [proposal] }
    },
  }
}
