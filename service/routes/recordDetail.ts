import { api } from '../api.ts'
import { recordDetail, speakerNames, transcriptPage } from '../data/recordDetail.ts'
import { findRecord } from '../data/records.ts'
import { refusals } from '../refusals.ts'

api.get('/api/audio-detail/:id', (request) => {
  const { world, asker, params } = request
  const record = findRecord(world, asker.space, params.id)
  return record ? recordDetail(request, record, asker.account.id) : refusals.notFound
})

api.get('/api/transcript/:id', (request) => {
  const { world, asker, params, query } = request
  const record = findRecord(world, asker.space, params.id)
  return record ? transcriptPage(request, record, query) : refusals.notFound
})

api.get('/api/audio/speaker-name-map/:id', (request) => {
  const { world, asker, params } = request
  const record = findRecord(world, asker.space, params.id)
  return record ? speakerNames(request, record) : refusals.notFound
})
