/*
 * Offers the meeting templates in the reader's language, draws their preview pictures and orders a
 * card made with one of them. The list gives the address of each picture, which the route on the
 * images host answers, so the two must agree on the form of the path. Ordering only gives the id
 * of a card; its content is fetched elsewhere.
 */
import { isLocale, textIn } from '../../src/texts.ts'
import { api } from '../api.ts'
import { orderCard } from '../data/cards.ts'
import { progressOf } from '../data/progress.ts'
import { findRecord } from '../data/records.ts'
import { sampleOf, templateAddress } from '../data/templateDocuments.ts'
import { meetingTemplates } from '../documents/meetingTemplates.ts'
import { previewPicture } from '../documents/previewPicture.ts'
import { hosts } from '../hosts.ts'
import { amount } from '../json.ts'
import { localeOf } from '../locale.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'

api.get('/api/summary-templates', (request) => {
  const locale = localeOf(request.incoming)
  const list = meetingTemplates.map((template) => ({
    id: template.id,
    name: textIn(locale, template.name),
    desc: textIn(locale, template.description),
    preview_url: `${request.addressOf('images')}/templates/${template.id}/${locale}.svg`,
    docx_url: templateAddress(request, template, locale),
  }))
  return pageOf(list, request.query)
})

hosts.images.get('/templates/:id/:locale{[\\w-]+\\.svg}', async ({ req, env, body }, next) => {
  const template = meetingTemplates.find(({ id }) => String(id) === req.param('id'))
  // The pattern takes the ending along: for /templates/4/en-US.svg the parameter is "en-US.svg",
  // and "en-US" is left here.
  const locale = req.param('locale').replace('.svg', '')
  // An unknown template or language is passed on to later routes, such as one for stored pictures.
  if (!template || !isLocale(locale)) return next()
  const picture = previewPicture(await sampleOf(env.world, template, locale))
  const headers = { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=3600' }
  return body(picture, 200, headers)
})

/** Without a template of their choice, people get the one that suits the recording. */
api.post('/api/audio/:id/cards/generate/meeting-template', ({ world, asker, params, body }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  const template = amount(body, 'template_id')
  // Zero is let through although no template need have that id: it stands for no choice.
  const isKnown = template === 0 || meetingTemplates.some(({ id }) => id === template)
  // A card is written from the transcript, so a recording that is still in progress or has failed
  // is refused like an unknown template.
  if (!isKnown || progressOf(record).status !== 'success') return refusals.invalid
  return { public_id: orderCard(world, record, '36', template).id }
})
