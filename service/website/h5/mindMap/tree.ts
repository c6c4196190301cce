/*
 * Turns what the app sends into a tree of topics. readTree first unwraps the value, then reads its
 * nodes depth first. A node that is no object or lies past a limit drops out with all that is
 * under it, while the rest of the tree stays.
 */
import { printable } from '../../../documents/printable.ts'

export interface Topic {
  text: string
  children: Topic[]
}

const mostSteps = 4
const mostTopics = 10_000
const mostLevels = 100

/**
 * Reads a mind map: a tree whose nodes name their text in one of several ways. It may be JSON, or
 * the content of something else. Undefined when it can't be read.
 */
export function readTree(value: unknown): Topic | undefined {
  let count = 0
  const root = readTopic(unwrap(value), 0)
  return root && (root.text || root.children.length > 0) ? root : undefined

  function readTopic(node: unknown, level: number): Topic | undefined {
    if (!isObject(node) || level > mostLevels || ++count > mostTopics) return undefined
    const { children } = node
    const read = Array.isArray(children) ? children : []
    return {
      text: textOf(node),
      children: read.flatMap((child: unknown) => readTopic(child, level + 1) ?? []),
    }
  }
}

function unwrap(value: unknown): unknown {
  for (let step = 0; step < mostSteps; step++) {
    // Texts are parsed and contents opened by turns: JSON text of an object whose content is JSON
    // text again takes three of the four steps. Text that isn't JSON becomes undefined, and so
    // gives no tree.
    if (typeof value === 'string') value = parsed(value)
    else if (isObject(value) && 'content' in value) value = value.content
    else break
  }
  return value
}

function textOf({ name, title, text, data }: Record<string, unknown>): string {
  const own = isObject(data) ? data.text : undefined
  // The first label that isn't blank counts, so an empty name gives way to the title.
  for (const label of [name, title, text, own]) {
    const found = typeof label === 'string' && printable(label).trim()
    if (found) return found
  }
  return ''
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
