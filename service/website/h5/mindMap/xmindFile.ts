import { zip } from '../zip.ts'
import type { Topic } from './tree.ts'

/** The map as a workbook for programs that draw mind maps. */
export function xmindFile(root: Topic): Uint8Array<ArrayBuffer> {
  let count = 0
  const topicOf = ({ text, children }: Topic): object => ({
    id: `topic-${++count}`,
    class: 'topic',
    title: text,
    ...(children.length > 0 && { children: { attached: children.map(topicOf) } }),
  })
  const rootTopic = { ...topicOf(root), structureClass: 'org.xmind.ui.logic.right' }
  const sheet = { id: 'sheet-1', class: 'sheet', title: root.text, rootTopic }
  return zip({
    'content.json': JSON.stringify([sheet]),
    'metadata.json': JSON.stringify({ creator: { name: 'Voxiny' }, activeSheetId: sheet.id }),
    'manifest.json': JSON.stringify({
      'file-entries': { 'content.json': {}, 'metadata.json': {} },
    }),
  })
}
