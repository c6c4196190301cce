import { createHash } from 'node:crypto'
import { texts, type JsonObject } from '../json.ts'
import { refuse } from '../refusals.ts'
import { table, type World } from '../world.ts'
import { onRecordEnd } from './records.ts'
import { todos, type Todo } from './todos.ts'
import type { Asker } from './tokens.ts'

/** Changes whenever one of the open proposals does. */
export function proposalsRevision(world: World, record: string) {
  const open = todos(world)
    .all()
    .filter((todo) => todo.record === record && todo.proposal === 'open')
  const contents = open.map(({ id, title, content, deadline }) => [id, title, content, deadline])
  return createHash('sha256').update(JSON.stringify(contents)).digest('base64url').slice(0, 16)
}

/** What was done already: an app that heard no answer sends the same once more. */
interface Decision {
  id: string
  record: string
}

const decisions = table<Decision>('todoDecisions')

onRecordEnd((world, ended) => decisions(world).removeWhere(({ record }) => ended.has(record)))

/** Whoever names what they saw decides only as long as it still stands so. */
export function decide(
  world: World,
  { account }: Asker,
  record: string,
  body: JsonObject,
  some: Todo[],
  outcome: 'accepted' | 'declined',
) {
  const { operation_id: operation, base_revision: seen } = texts(
    body,
    'operation_id',
    'base_revision',
  )
  const id = `${account.id}/${operation}`
  if (operation && decisions(world).get(id)) return undefined
  const isSame = !seen || seen === proposalsRevision(world, record)
  if (!isSame || some.some(({ proposal }) => proposal !== 'open')) return changedMeanwhile
  for (const { proposal: _, ...todo } of some) {
    todos(world).put(outcome === 'declined' ? { ...todo, proposal: outcome } : todo)
  }
  if (operation) decisions(world).put({ id, record })
  return undefined
}

const changedMeanwhile = refuse(409, [
  '建议待办已有变化，请重新选择',
  '建議待辦已有變更，請重新選擇',
  'The suggestions have changed. Please choose again.',
  '候補が更新されました。もう一度選択してください。',
])
