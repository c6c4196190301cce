import { readRecords, recordSaver } from '../database'
import { reportRefusedWrite } from '../diskSpace'
import { asFailure } from '../failure'
import { logFor } from '../log'
import { sleep } from '../sleep'
import {
  findOldContents,
  listOldContents,
  measure,
  removeContents,
  type StoredFile,
} from './contents'
import { refusedWrite } from './fileErrors'
import { folderOf, foundDir, isRoot, userDataDir } from './paths'

const { warn } = logFor('platform/files')

type Entry = StoredFile | 'folder' | undefined
/** What a path stands for from now on. That of a folder ends with "/". */
export type PathChange = [path: string, entry: Entry]

const index = new Map<string, Entry>()
const save = recordSaver('files', (path) => index.get(path), 'strict')
/** How many names hold a content, in memory or still on the disk. */
const holders = new Map<string, number>()

export async function openIndex() {
  const records = await readIndex()
  index.clear()
  holders.clear()
  for (const [path, entry] of records) put(path, entry)
  hold(records.map(([, entry]) => entry))
  await measureGrown()
}

/** Files that were still growing when the last start ended. */
async function measureGrown() {
  const grown = [...index].filter(([, entry]) => isFile(entry) && entry.grows)
  const measured = grown.map(async ([path, entry]): Promise<PathChange> => {
    return [path, isFile(entry) ? await measure(entry) : entry]
  })
  if (grown.length) void changePaths(await Promise.all(measured))
}

/** A growing file has become longer. Only memory is told: after a kill, the disk knows better. */
export function noteSize(path: string, file: StoredFile) {
  if (fileAt(path)?.content === file.content) put(path, file)
}

async function readIndex(): Promise<PathChange[]> {
  const records = await readRecords('files')
  return records.map(([path, entry]) => [path, entry as Entry])
}

export function fileAt(path: string): StoredFile | undefined {
  const entry = index.get(path)
  return isFile(entry) ? entry : undefined
}

export function isFolder(path: string): boolean {
  return isRoot(path) || index.has(`${path}/`)
}

/** The folder itself and all that lies in it, at any depth. */
export function pathsUnder(folder: string): string[] {
  if (!isFolder(folder)) return []
  return [...index.keys()].filter((path) => path.startsWith(`${folder}/`))
}

/** Makes the folder and those above it, as far as they are missing. */
export function changesForFolder(folder: string): PathChange[] {
  if (isFolder(folder)) return []
  return [...changesForFolder(folderOf(folder)), [`${folder}/`, 'folder']]
}

/** Whether a write to the file would show under another name, too. */
export function isShared({ content }: StoredFile): boolean {
  return holdersOf(content) > 1
}

/**
 * Names what was just written. Shows at once and resolves when the disk has it. What the disk refuses
 * is taken back, and rejects.
 */
export async function nameContent(paths: PathChange[]): Promise<void> {
  const changes = show(paths)
  try {
    await save(changes.map(({ path }) => path))
  } catch (reason) {
    const current = changes.filter(({ path, entry }) => isFile(entry) && index.get(path) === entry)
    for (const { path, before } of current) put(path, before)
    letGo(current.map(({ entry }) => entry))
    throw refusedWrite(reason)
  }
  // Not sooner: until then, a kill would bring back the old names.
  letGo(changes.map(({ before }) => before))
}

/** Shows at once, and lasts also when the disk refuses it for now: the callers have gone on. */
export async function changePaths(paths: PathChange[]): Promise<void> {
  const changes = show(paths)
  try {
    await save(changes.map(({ path }) => path))
    letGo(changes.map(({ before }) => before))
  } catch (reason) {
    reportRefusedWrite(reason)
    // Without the space of deleted files, a full disk would never take the change.
    letGo(changes.flatMap(({ entry, before }) => (entry ? [] : [before])))
  }
}

function show(paths: PathChange[]) {
  const changes = paths.map(([path, entry]) => ({ path, entry, before: index.get(path) }))
  for (const { path, entry } of changes) put(path, entry)
  hold(changes.map(({ entry }) => entry))
  return changes
}

function put(path: string, entry: Entry) {
  if (entry) index.set(path, entry)
  else index.delete(path)
}

function hold(entries: Entry[]) {
  for (const content of contentsOf(entries)) holders.set(content, holdersOf(content) + 1)
}

/** Contents that nothing holds any more give their space back. */
function letGo(entries: Entry[]) {
  const contents = contentsOf(entries)
  for (const content of contents) holders.set(content, holdersOf(content) - 1)
  const free = contents.filter((content) => !holdersOf(content))
  for (const content of free) holders.delete(content)
  removeContents(free).catch(leaveForNextStart)
}

function holdersOf(content: string): number {
  return holders.get(content) ?? 0
}

function contentsOf(entries: Entry[]): string[] {
  return entries.filter(isFile).map(({ content }) => content)
}

function isFile(entry: Entry): entry is StoredFile {
  return entry !== undefined && entry !== 'folder'
}

/** In ms; the start comes first. */
const cleanAfter = 10_000

/** Nothing is removed before all that could be a recording has its name. */
export async function tidyContents() {
  try {
    if (!index.size) await nameFoundContents()
    await sleep(cleanAfter)
    await removeNamelessContents()
  } catch (reason) {
    leaveForNextStart(reason)
  }
}

/**
 * The browser makes a damaged database anew, without a word and without names. Recordings outlive
 * that, and the cleaning must not take them for leftovers: they get names in a folder of their own.
 *
 * From the first start on, the index holds the root itself: it is empty only when it was lost.
 */
async function nameFoundContents() {
  const found = (await findOldContents()).filter(({ size }) => size > 0)
  const files = found.map((file): PathChange => [`${foundDir}/${file.content}`, file])
  const folders = found.length ? changesForFolder(foundDir) : []
  await changePaths([[`${userDataDir}/`, 'folder'], ...folders, ...files])
}

/** Removes what earlier starts wrote and had not named when they ended. */
export async function removeNamelessContents() {
  const contents = await listOldContents()
  const named = new Set(contentsOf((await readIndex()).map(([, entry]) => entry)))
  await removeContents(contents.filter((content) => !named.has(content) && !holdersOf(content)))
}

function leaveForNextStart(reason: unknown) {
  warn('some space is freed at the next start only:', asFailure(reason).errMsg)
}
