import { api } from '../api.ts'
import { pageOf } from '../paging.ts'

/** What others shared with somebody. */
api.get('/api/share/list', ({ query }) => pageOf([], query))
