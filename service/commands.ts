import type { Socket } from 'node:net'
import { text } from 'node:stream/consumers'
import { readJsonObject, type JsonObject } from './json.ts'
import { visitService } from './state/folderLock.ts'

type Command = (order: JsonObject) => object

const patience = 5000
const commands = new Map<string, Command>()

/** Takes a command that somebody at this machine gives from another terminal. */
export function onCommand(name: string, run: Command) {
  commands.set(name, run)
}

/** Gives a command to the service that runs on the data of a folder; rejects when there is none. */
export async function giveCommand(folder: string, name: string, order: object) {
  const connection = await visitService(folder)
  connection.write(JSON.stringify({ ...order, command: name }))
  return JSON.parse(await text(connection))
}

export function takeCommand(connection: Socket) {
  // Many only look whether a service runs here, and leave without a word.
  connection.on('error', () => connection.destroy())
  connection.setTimeout(patience, () => connection.destroy())
  // A command is so short that it arrives in one piece.
  connection.once('data', (words) => {
    const order = readJsonObject(String(words))
    const run = commands.get(String(order?.command))
    connection.end(order && run ? JSON.stringify(run(order)) : '')
  })
}
