import { publicApi } from '../api.ts'
import { examplesFor } from '../data/examples.ts'
import { recordItem } from '../data/recordAnswers.ts'
import { localeOf } from '../locale.ts'
import { pageOf } from '../paging.ts'

publicApi.get('/api/example-audio-list', (request) => {
  const list = examplesFor(localeOf(request.incoming)).map(([share_id, record]) => ({
    ...recordItem(request, record, ''),
    share_id,
  }))
  return pageOf(list, {})
})
