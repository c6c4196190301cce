import { publicApi } from '../api.ts'
import { exampleByShareId, examplesFor } from '../data/examples.ts'
import { recordItem } from '../data/recordAnswers.ts'
import { recordDetail, speakerNames, transcriptPage } from '../data/recordDetail.ts'
import { localeOf } from '../locale.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'

publicApi.get('/api/example-audio-list', (request) => {
  const list = examplesFor(localeOf(request.incoming)).map(([share_id, record]) => ({
    ...recordItem(request, record, ''),
    share_id,
  }))
  return pageOf(list, {})
})

publicApi.get('/api/share/audio-detail/:id{example-.+}', (request) => {
  const record = exampleByShareId(request.params.id)
  return record ? recordDetail(request, record, '') : refusals.notFound
})

publicApi.get('/api/share/transcript/:id{example-.+}', (request) => {
  const record = exampleByShareId(request.params.id)
  return record ? transcriptPage(request, record, request.query) : refusals.notFound
})

publicApi.get('/api/share/speaker-name-map/:id{example-.+}', ({ params }) => {
  const record = exampleByShareId(params.id)
  return record ? speakerNames(record) : refusals.notFound
})
