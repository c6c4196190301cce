/** The page that a request asks for, in the form in which the API answers with lists. */
export function pageOf<Row>(rows: Row[], query: Record<string, string | undefined>) {
  const page = numberIn(query.page, 1)
  const page_size = Math.min(numberIn(query.page_size, 20), 100)
  const total = rows.length
  const list = rows.slice((page - 1) * page_size, page * page_size)
  return { list, pagination: { total, total_page: Math.ceil(total / page_size), page, page_size } }
}

function numberIn(text = '', otherwise: number) {
  return /^[1-9]\d{0,8}$/.test(text) ? Number(text) : otherwise
}

/** The same in the form of older lists, whose rows have a name of their own. */
export function rowsOf<Row>(
  name: string,
  rows: Row[],
  { page, limit, page_size = limit }: Record<string, string | undefined>,
) {
  const { list, pagination } = pageOf(rows, { page, page_size })
  return { [name]: list, total: rows.length, page: pagination.page, limit: pagination.page_size }
}
