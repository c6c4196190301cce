/** What a page tells of its list. */
export interface ListPage {
  more: boolean
  /** Null where nobody counts. */
  total: number | null
}

/** In pages, or in entries where `size` says how many a page has. */
interface Reach {
  /** So much is wanted in the end; all unless it is given. */
  wanted?: number
  /** So much is there already. */
  known?: number
  /** What the list counted when that was read. */
  total?: number | null
  size?: number
  /** Of a page where many are read at once. */
  longSize?: number
}

export interface PagesRead<Page> {
  pages: Page[]
  /** What was there already is to go: it was read again. */
  isAnew: boolean
  more: boolean
  total: number | null
  /** To go on with, in pages of the usual size. */
  nextPage: number
}

/** A list that others change all the time must not keep the app reading. */
const mostTries = 3

/**
 * Reads a list of the service page by page. When somebody adds or deletes an entry meanwhile, the others
 * move from page to page, and some would be missing: then all of it is read anew. A failure of `read`
 * ends it.
 */
export async function readPages<Page extends ListPage>(
  read: (page: number, size: number) => Promise<Page>,
  reach?: Reach,
): Promise<PagesRead<Page>>
export async function readPages<Page extends ListPage, Failure extends string>(
  read: (page: number, size: number) => Promise<Page | Failure>,
  reach?: Reach,
): Promise<PagesRead<Page> | Failure>
export async function readPages<Page extends ListPage, Failure extends string>(
  read: (page: number, size: number) => Promise<Page | Failure>,
  { wanted = Infinity, known = 0, total = null, size = 1, longSize = size }: Reach = {},
): Promise<PagesRead<Page> | Failure> {
  let isAnew = !known
  for (let tries = 1; ; tries++) {
    const perPage = isAnew && wanted > size ? longSize : size
    const pages: Page[] = []
    let counted = isAnew ? null : total
    let isMoved = false
    let more = true
    let at = isAnew ? 0 : known / size
    while (more && !isMoved && (!pages.length || at * perPage < wanted)) {
      const page = await read(++at, perPage)
      if (typeof page === 'string') return page
      pages.push(page)
      counted ??= page.total
      isMoved = page.total !== null && page.total !== counted && tries < mostTries
      more = page.more
    }
    // The first count stays: a list that has moved all the same is read anew when its user goes on.
    const nextPage = (at * perPage) / size + 1
    if (!isMoved) return { pages, isAnew, more, total: counted, nextPage }
    isAnew = true
  }
}
