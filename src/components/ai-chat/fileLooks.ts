import type { AgentResource } from '@/common/agent/agentRecords'

type Named = Partial<Pick<AgentResource, 'fileType'>> & Pick<AgentResource, 'title'>

/** What the file says of itself, else how its name ends: "docx"; "" when neither tells. */
export function shownFileType({ fileType, title }: Named): string {
  const [, extension = ''] = /\.([a-z\d]+)$/i.exec(title) ?? []
  return (fileType || extension).toLowerCase()
}

const pictures: Partial<Record<string, string>> = {
  doc: 'word',
  docx: 'word',
  xls: 'excel',
  xlsx: 'excel',
  ppt: 'ppt',
  pptx: 'ppt',
  pdf: 'pdf',
}

/** The picture of its type; undefined for types without one of their own. */
export const officePicture = (type: string): string | undefined => pictures[type]
