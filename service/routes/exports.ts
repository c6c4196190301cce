import { textIn, type Text } from '../../src/texts.ts'
import { api, type ApiRequest } from '../api.ts'
import { readExportContent } from '../data/exportContent.ts'
import {
  documentName,
  exportedFile,
  exportedFileName,
  isReady,
  readFormat,
} from '../data/exportedDocument.ts'
import { exportKey, nothingThere, writeExport } from '../data/exportedFiles.ts'
import { exportStatus, exportTasks, orderExport } from '../data/exportTasks.ts'
import { sendMail } from '../data/mail.ts'
import { signedAddress } from '../data/objectAddresses.ts'
import { findRecord, numberOf } from '../data/records.ts'
import type { Asker } from '../data/tokens.ts'
import { troubleIn } from '../data/troubles.ts'
import { texts } from '../json.ts'
import { localeOf } from '../locale.ts'
import { refusals, refuse, Refusal } from '../refusals.ts'

api.post('/api/export/file/submit', (request) => {
  const { world, asker } = request
  const order = readOrder(request)
  if (order instanceof Refusal) return order
  const { record, content, format } = order
  const task = orderExport(
    world,
    { account: asker.account.id, record: record.id, content, target: { format } },
    (one) => writeExport(world, one),
  )
  return { task_id: numberOf(task) }
})

api.get('/api/export/file/status', (request) => {
  const { world, asker, query, incoming } = request
  const task = exportTasks(world).get(`exp_${query.task_id}`)
  const record = task && findRecord(world, asker.space, task.record)
  const isOwn = record && task.account === asker.account.id
  if (!isOwn || !('format' in task.target)) return refusals.notFound
  const { format } = task.target

  const { status, problem } = exportStatus(world, task, (one) => writeExport(world, one))
  return {
    task_id: numberOf(task),
    status,
    file_name: exportedFileName(record, format),
    download_url: status === 'success' ? signedAddress(request, exportKey(task.id, format)) : '',
    error_msg: problem ? textIn(localeOf(incoming), problem) : '',
  }
})

const longestAddress = 254

/** Twice the same while the first one is on its way: somebody heard no answer, and wants one e-mail. */
const onTheirWay = new Map<string, Promise<Refusal | undefined>>()

api.post('/api/export/submit', (request) => {
  const { asker, body } = request
  const order = readOrder(request)
  if (order instanceof Refusal) return order
  const to = texts(body, 'to_email').to_email.trim()
  const isAddress = to.length <= longestAddress && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(to)
  if (!isAddress || body.source !== 'audio') return refusals.invalid
  const key = JSON.stringify([asker.account.id, to, order])
  const sending = onTheirWay.get(key) ?? send(request, order, to)
  onTheirWay.set(key, sending)
  return sending.finally(() => onTheirWay.delete(key))
})

async function send({ world, asker }: Request, order: Order, to: string) {
  const { record, content, format } = order
  if (troubleIn(world).kind === 'fail') return refusals.failed
  const contents = await exportedFile(world, record, content, format)
  if (!contents) return refuse(400, nothingThere)
  const name = exportedFileName(record, format)
  const text = textIn(record.language, mailText, { name: asker.account.nickname, file: name })
  await sendMail(world, { to, subject: documentName(record), text, attachment: { name, contents } })
  return undefined
}

type Request = ApiRequest<string, Asker>
type Order = Exclude<ReturnType<typeof readOrder>, Refusal>

function readOrder({ world, asker, body }: Request) {
  const {
    audio_public_id: id,
    content: text,
    format: name,
  } = texts(body, 'audio_public_id', 'content', 'format')
  const record = findRecord(world, asker.space, id)
  if (!record) return refusals.notFound
  const content = readExportContent(text)
  const format = content && readFormat(content, name)
  if (!content || !format) return refusals.invalid
  return isReady(world, record, content) ? { record, content, format } : refuse(400, nothingThere)
}

const mailText: Text = [
  '{name} 从 Voxiny 发来一份录音文件：{file}',
  '{name} 從 Voxiny 寄來一份錄音文件：{file}',
  '{name} sent you this from a recording in Voxiny: {file}',
  '{name}さんが Voxiny から録音のファイルを送りました：{file}',
]
