/*
 * Works out a file's type, its icon and the way it can be shown. fileTypeOf settles the type from
 * the MIME type, the service's word and the extension, and fileIconOf takes that result along with
 * the same signs. The last functions read the finished resource and decide between a web page and
 * the phone's viewer.
 */
import type { AgentResource } from './agentRecords'

// What the assistant's files are, from the little that the service tells of each.

const typesByMime: Record<string, string> = {
  'application/pdf': 'pdf',
  'application/msword': 'doc',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.ms-powerpoint': 'ppt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  'text/markdown': 'md',
  'text/x-markdown': 'md',
  'text/html': 'html',
  'application/xhtml+xml': 'html',
  'application/json': 'json',
  'text/json': 'json',
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/bmp': 'bmp',
  'image/svg+xml': 'svg',
}

/**
 * Limits what a type word or an extension may name. "csv" is not among them, so by itself it gives
 * no type, though it still gets an icon.
 */
const knownTypes = new Set(
  ['pdf', 'doc', 'docx', 'xls', 'xlsx', 'ppt', 'pptx', 'md', 'markdown'].concat([
    'html',
    'htm',
    'xhtml',
    'json',
    'txt',
  ]),
)

const iconsByWord: Record<string, string> = {
  docx_file: 'word',
  xlsx_file: 'excel',
  pptx_file: 'ppt',
  pdf_file: 'pdf',
  image_file: 'pic',
  image: 'pic',
  md_file: 'md',
  markdown_file: 'md',
  html_file: 'html',
  json_file: 'json',
  meeting_minutes: 'md',
  todo_list: 'map',
  export_record: 'text',
}

const iconsByType: Record<string, string> = {
  doc: 'word',
  docx: 'word',
  xls: 'excel',
  xlsx: 'excel',
  csv: 'excel',
  ppt: 'ppt',
  pptx: 'ppt',
  pdf: 'pdf',
  md: 'md',
  markdown: 'md',
  json: 'json',
  html: 'html',
  htm: 'html',
  xhtml: 'html',
}

interface FileSigns {
  /** In small letters. */
  mimeType: string
  /** What the service calls it, such as "docx_file" or "meeting_minutes". */
  typeWord: string
  extension: string
}

/** "" when nobody can tell. */
export function fileTypeOf({ mimeType, typeWord, extension }: FileSigns): string {
  // Parameters are cut off: "text/html; charset=utf-8" is looked up as "text/html".
  const [mime = ''] = mimeType.split(';')
  // The word goes before the extension: "docx_file" gives "docx", while "meeting_minutes" is
  // unknown and leaves it to the extension. A known MIME type beats both.
  const named = [typeWord.replace(/_file$/, ''), extension].find((type) => knownTypes.has(type))
  return typesByMime[mime.trim()] ?? named ?? ''
}

export function fileIconOf(signs: FileSigns, fileType: string, isImage: boolean): string {
  // The order matters: the service's word, then being an image, then the MIME type, then the file
  // type. For a csv file fileType may be "", so the extension finds the "excel" icon.
  const name =
    iconsByWord[signs.typeWord] ??
    (isImage
      ? 'pic'
      : ['markdown', 'json', 'html'].find((kind) => signs.mimeType.includes(kind))) ??
    iconsByType[fileType || signs.extension]
  // "markdown" comes from the search in the MIME type; its icon is named "md".
  return name ? iconPath(name === 'markdown' ? 'md' : name) : ''
}

export const iconPath = (name: string) => `/static/agent-files/${name}.png`

export const hasImageName = (name: string): boolean => /\.(png|jpe?g|gif|webp|bmp|svg)$/i.test(name)

type ContentTypes = Pick<AgentResource, 'artifactType' | 'contentType'>

/** Charts are web pages, whatever else is said of them. */
export function isChartResource({ artifactType = '', contentType = '' }: ContentTypes): boolean {
  return [artifactType, contentType].some((type) => type.trim().toLowerCase() === 'chart')
}

/** It is shown as a web page. */
export function isHtmlPreviewResource(resource: AgentResource): boolean {
  // A chart needs no file type, but it must be an artifact or a document.
  const { kind, fileType = '' } = resource
  const isFile = kind === 'artifact' || kind === 'document'
  return isFile && (isChartResource(resource) || ['html', 'htm', 'xhtml'].includes(fileType))
}

const officeTypes = ['pdf', 'doc', 'docx', 'xls', 'xlsx', 'ppt', 'pptx']

/** The type of a file that the phone's own viewer opens. */
export function officeFileType({ fileType = '' }: Pick<AgentResource, 'fileType'>) {
  // A missing type becomes "", which is not in the list, so the result is undefined.
  return officeTypes.includes(fileType) ? fileType : undefined
}
