/** Where a page stands in the table of routes. */
export interface OpenPage {
  /** Tells two pages of the same route apart. */
  id: number
  /** Without a leading "/" and without the query, such as "pages/detail/index". */
  route: string
  /** Each value decoded once; pages do not decode again. */
  query: Record<string, string>
}

export interface OpenPageOptions {
  animation?: 'none' | 'slide-in-bottom'
}

/** Opens a page on top, such as "/pages/detail/index?record_id=" + encodeURIComponent(id). */
export async function openPage(_url: string, _options?: OpenPageOptions): Promise<boolean> {
  return false
}
/** Opens a page in place of the top one. */
export async function replacePage(_url: string): Promise<boolean> {
  return false
}
/** Closes every page and opens this one. */
export async function restartAt(_url: string): Promise<boolean> {
  return false
}
/** Closes the top pages; false when only the first page is open. */
export async function closePages(_count = 1): Promise<boolean> {
  return false
}

/** The open pages, the top one last. Read at once. */
export function openPages(): readonly OpenPage[] {
  return []
}
