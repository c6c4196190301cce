import { strToU8, zipSync } from 'fflate'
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
  const files = {
    'content.json': [sheet],
    'metadata.json': { creator: { name: 'Voxiny' }, activeSheetId: sheet.id },
    'manifest.json': { 'file-entries': { 'content.json': {}, 'metadata.json': {} } },
  }
  const texts = Object.entries(files).map(([name, file]) => [name, strToU8(JSON.stringify(file))])
  // Small as they are, they need no packing.
  return zipSync(Object.fromEntries(texts), { level: 0 })
}
