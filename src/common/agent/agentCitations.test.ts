/*
 * Checks the way of citations from the service's rows to the screen: parsing and numbering, the
 * links and their badges, the text for copying, and the icons of websites. The helpers web and
 * spoken make the smallest rows that parseAgentCitations accepts.
 */
import { expect, test } from 'vitest'
import {
  citationLinkLabels,
  linkCitationMarkers,
  parseAgentCitations,
  pickWebSourceIcons,
  withoutCitationMarkers,
} from './agentCitations'

const web = (id: string, host = 'example.org') => ({
  id,
  source_type: 'web',
  url: `https://${host}/${id}`,
})
/**
 * 62,000 ms become the label "01:02". `more` comes last, so a test can spoil single fields.
 */
const spoken = (id: string, more = {}) => ({
  id,
  audio_id: 'aud_1',
  sentence_ids: [4],
  begintime: 62_000,
  ...more,
})

test('sources are numbered, and what cannot be opened is left out', () => {
  const rows = [
    web('c1'),
    spoken('c2'),
    web('c3'),
    web('c1', 'other.org'),
    spoken('c4', { sentence_ids: [] }),
  ]
  // c5 has no usable address, x1 has the wrong form of id, and c6 is dropped because it points to
  // a summary.
  const more = [{ id: 'c5', url: 'javascript:1', source_type: 'web' }, { id: 'x1' }]
  const summary = { id: 'c6', resource_ref: 'audio:aud_1:summary' }
  const map = { id: 'c7', resource_ref: 'audio:aud_1:mindmap', audio_public_id: 'aud_1' }
  const found = parseAgentCitations([...rows, ...more, summary, map], 't1')
  // Web sources count only web sources before them, so c3 is 2. Others count all that were kept,
  // so c2 is 2 as well and c7 is 4.
  expect(found.map(({ id, number, label, module }) => [id, number, label, module])).toEqual([
    ['c1', 1, '1', ''],
    ['c2', 2, '01:02', 'transcript'],
    ['c3', 2, '2', ''],
    ['c7', 4, '4', 'mindmap'],
  ])
  expect(found[1]).toMatchObject({ taskId: 't1', audioPublicId: 'aud_1', sentenceId: 4 })
  expect(citationLinkLabels(found)).toEqual({
    '#agent-cite-c1': '1',
    '#agent-cite-c2': '01:02',
    '#agent-cite-c3': '2',
    '#agent-cite-c7': '[4]',
  })
})

// An unknown marker vanishes but leaves the spaces around it. A marker cut off at the very end is
// hidden until the rest arrives. In the last case two stray backticks on one line make code of
// what is between them.
test.each([
  ['So it is [c1].', 'So it is [01:02](#agent-cite-c1).'],
  ['Nobody [c9] knows', 'Nobody  knows'],
  ['Write `[c1]` or\n```\n[c1]\n```', 'Write `[c1]` or\n```\n[c1]\n```'],
  ['~~~\n[c1', '~~~\n[c1'],
  ['It comes [c', 'It comes '],
  ['It comes [c1', 'It comes '],
  ['a [c b', 'a [c b'],
  ["It's 5` long [c1], 6` wide\n\nand `", "It's 5` long [c1], 6` wide\n\nand `"],
])('%j is drawn as %j', (markdown, drawn) => {
  const citations = parseAgentCitations([spoken('c1')], 't1')
  expect(linkCitationMarkers(markdown, citations)).toBe(drawn)
})

// One space before a marker goes with it, while line breaks stay.
test.each([
  ['It was agreed [c1][c12]. Ask `[c1]`.', 'It was agreed. Ask `[c1]`.'],
  ['- So it is [c1]\n- And so [c2]\n', '- So it is\n- And so\n'],
])('%j is copied as %j', (markdown, copied) => {
  expect(withoutCitationMarkers(markdown)).toBe(copied)
})

test('each website has one icon, and four have room', () => {
  const hosts = ['a.org', 'www.a.org', 'b.org', 'c.org', 'd.org', 'e.org']
  const citations = parseAgentCitations(
    [spoken('c9'), ...hosts.map((host, at) => web(`c${at}`, host))],
    't',
  )
  expect(pickWebSourceIcons(citations).map(({ hostname }) => hostname)).toEqual([
    'a.org',
    'b.org',
    'c.org',
    'd.org',
  ])
})
