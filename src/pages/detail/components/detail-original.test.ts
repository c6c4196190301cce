/*
 * Tests the transcript tab through what it draws and what it asks of its parent. A test draws the
 * tab with made-up sentences, then plays the parent: it redraws with a new playback position or
 * state and waits for the page to follow. Sentences start three seconds apart, so sentence 2000
 * begins at 6000 seconds. Elements are found by class or by their English names.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { replaceNext } from '@/common/detail/literalText'
import { draw } from '@/testing/draw'
import { longTranscript, spoken, transcriptTab } from '../testing/transcriptTab'
import DetailOriginal from './detail-original.vue'

const Tab = DetailOriginal as Component
/**
 * The position is left out, as each test adds its own currentTime.
 */
const playing = { isPlaying: true, isChanging: false, seekRequest: null }

beforeEach(() => setAppLocale('en-US'))

const textOf = (selector: string) => document.querySelector(selector)?.textContent?.trim()
/**
 * Undefined when no sentence is marked.
 */
const heard = () => textOf('.content-item--playing .content-text')
/**
 * Finds rows that are in the document at the moment; the list takes rows out that are far from
 * view.
 */
const rowWith = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('.content-text')].find((row) =>
    row.textContent?.includes(text),
  )

/**
 * Setting the value fires no event, so the input event has to be sent by hand for the component to
 * notice.
 */
function type(field: HTMLInputElement | HTMLTextAreaElement | null, text: string) {
  if (!field) throw new Error('there is no field')
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/**
 * Throws when there is no such button, so inside waitFor it is tried again until the button
 * appears, and the click happens once.
 */
function buttonNamed(name: string) {
  const buttons = [...document.querySelectorAll<HTMLElement>('button')]
  const button = buttons.find((one) => one.ariaLabel === name || one.textContent?.trim() === name)
  if (!button) throw new Error(`no button ${name}`)
  return button
}

test('the sentence that is heard is marked word by word and stays in view', async () => {
  const redraw = draw(Tab, transcriptTab({ sentences: longTranscript(3000) }))
  // 0.3 seconds into sentence 2000 its first word is over and "is" is being spoken.
  redraw({ playback: { ...playing, currentTime: 6000.3 } })
  await vi.waitFor(() => expect(heard()).toContain('2000 is when'))
  await vi.waitFor(() => expect(textOf('.word-playing')).toBe('is'))
  expect(textOf('.word-played')).toBe('2000')
  // A missing row gives -1 and fails the next check.
  const top = document.querySelector('.content-item--playing')?.getBoundingClientRect().top ?? -1
  expect(top).toBeGreaterThan(0)
  expect(top).toBeLessThan(innerHeight)
})

test('no sentence is marked in place of one that is still on its way', async () => {
  const sentences = longTranscript(20)
  // Two of twenty sentences are there. 3.5 seconds lies in sentence 1, which is loaded, and 30.5
  // in sentence 10, which is not.
  const first = transcriptTab({ sentences: sentences.slice(0, 2), loaded: false, loading: true })
  const redraw = draw(Tab, first)
  redraw({ playback: { ...playing, currentTime: 3.5 } })
  await vi.waitFor(() => expect(heard()).toContain('1 is when'))
  let currentTime = 30.5
  await vi.waitFor(() => {
    // The time moves on a little with each try, as it does in a player, so the tab gets a new
    // position to react to.
    redraw({ playback: { ...playing, currentTime: (currentTime += 0.001) } })
    expect(heard()).toBeUndefined()
  })
  // The position stays as it was; the arrival of the sentences alone must bring the mark.
  redraw({ state: transcriptTab({ sentences }).state })
  await vi.waitFor(() => expect(heard()).toContain('10 is when'))
})

test('the sentence that is heard is marked where only its translation is shown', async () => {
  const sentences = [0, 1].map((id) => ({
    ...spoken(id, 'words'),
    translations: { ja: `${id}番` },
  }))
  const tab = transcriptTab({ sentences, language: 'ja', translatedCodes: ['ja'] })
  const redraw = draw(Tab, tab)
  redraw({ playback: { ...playing, currentTime: 3.5 } })
  buttonNamed('Translate').click()
  // The button changes its name once translations are shown. Pressing it again leaves the
  // translation alone, without the original words.
  await vi.waitFor(() => buttonNamed('Translated').click())
  await vi.waitFor(() => expect(textOf('.sentence-playing')).toBe('1番'))
})

test('the list follows the sound again after a finger whose row went out of sight', async () => {
  const tab = transcriptTab({ sentences: longTranscript(3000) })
  const redraw = draw(Tab, tab)
  redraw({ playback: { ...playing, currentTime: 0.3 } })
  await vi.waitFor(() => expect(heard()).toContain('0 is when'))
  const row = rowWith('0 is when')
  // Sends to the row found at the start, even after the list has taken it out of the document.
  const touch = (event: string) => row?.dispatchEvent(new TouchEvent(event, { bubbles: true }))
  touch('touchstart')
  document.querySelector('.scroller')?.scrollBy(0, 3000)
  // An event on a row outside the document no longer bubbles to the list, so the end of this touch
  // could easily be missed.
  await vi.waitFor(() => expect(row?.isConnected).toBe(false))
  // Faked before touchend, so that a timer started by it can be run at once instead of being
  // waited for. The real timers must be back for waitFor below.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  touch('touchend')
  vi.runAllTimers()
  vi.useRealTimers()
  let currentTime = 6000.3
  await vi.waitFor(() => {
    redraw({ playback: { ...playing, currentTime: (currentTime += 0.001) } })
    expect(heard()).toContain('2000 is when')
  })
})

test('a tapped word is marked at once and asks the player to go there', async () => {
  const onSeek = vi.fn<(seconds: number) => void>()
  const sentences = [spoken(0, 'first words'), spoken(1, 'second words')]
  draw(Tab, { ...transcriptTab({ sentences }), onSeek, playback: { ...playing, currentTime: 0.5 } })
  await vi.waitFor(() => expect(rowWith('second')).toBeDefined())
  rowWith('second')?.click()
  // The second sentence starts at 3 seconds.
  expect(onSeek).toHaveBeenCalledExactlyOnceWith(3)
  // The position given to the tab is still 0.5, so the mark comes from the tap and not from the
  // player.
  await vi.waitFor(() => expect(heard()).toBe('second words'))
})

test('hostile texts are drawn as text, also where they were found', async () => {
  const text = '<img src="x" onerror="alert(1)"> [next]'
  const sentences = [{ ...spoken(0, text), translations: { ja: '<b>bold</b>' } }]
  const speakerNames = { 0: '<i>Eve</i>' }
  draw(Tab, transcriptTab({ sentences, speakerNames, language: 'ja' }))
  // Had the text been read as HTML, the tag would be missing from textContent.
  await vi.waitFor(() => expect(textOf('.content-text')).toBe(text))
  expect(textOf('.translation')).toBe('<b>bold</b>')
  expect(textOf('.speaker .name')).toBe('<i>Eve</i>')
  buttonNamed('Search').click()
  await vi.waitFor(() => expect(document.querySelector('[role=search]')).not.toBeNull())
  // Capitals do not matter to the search, and brackets stand for themselves. As a regular
  // expression, [NEXT] would match single letters.
  type(document.querySelector('[role=search] input'), '[NEXT]')
  await vi.waitFor(() => expect(textOf('mark')).toBe('[next]'))
  expect(textOf('.content-text')).toBe(text)
})

async function search(query: string, count: string) {
  buttonNamed('Search').click()
  await vi.waitFor(() => expect(document.querySelector('[role=search]')).not.toBeNull())
  type(document.querySelector('[role=search] input'), query)
  await vi.waitFor(() => expect(textOf('.count')).toBe(count))
}

async function writeReplacement(text: string) {
  buttonNamed('Replace').click()
  await vi.waitFor(() => expect(document.querySelectorAll('[role=search] input')).toHaveLength(2))
  // The second field exists once Replace has been pressed, and takes the new text.
  type(document.querySelectorAll<HTMLInputElement>('[role=search] input')[1] ?? null, text)
}

test('a search goes from hit to hit through the whole transcript, and replaces the one in view', async () => {
  const onReplaceCurrent = vi.fn<(...replaced: unknown[]) => void>()
  const sentences = longTranscript(3000)
  draw(Tab, { ...transcriptTab({ sentences }), onReplaceCurrent })
  // The numbers 99, 199 and so on up to 2999 end in 99, which makes 30 hits. Going back from the
  // first leads round to the last.
  await search('99 IS', '1/30')
  buttonNamed('Previous').click()
  await vi.waitFor(() => expect(textOf('.search-hit-active')).toContain('2999 is when'))

  await writeReplacement('was')
  document.querySelector<HTMLElement>('.chip')?.click()
  // The third argument is the start of the sentence in milliseconds: 2999 times 3000. The search
  // within the sentence begins at 0, as nothing in it has been replaced yet.
  expect(onReplaceCurrent).toHaveBeenCalledExactlyOnceWith('99 IS', 'was', 2999 * 3000, {
    channelid: 0,
    sentenceid: 2999,
    from: 0,
  })
})

test('replacing goes on behind the new text, and leaves what was skipped', async () => {
  const texts = ['Ada met Ada.', 'Ada left.', 'Ada stayed.']
  const tab = transcriptTab({ sentences: texts.map((text, id) => spoken(id, text)) })
  // Plays the parent: it replaces one place from the given position on and hands the new sentences
  // back to the tab.
  const onReplaceCurrent = vi.fn<
    (query: string, text: string, _: number, place: { sentenceid: number; from: number }) => void
  >((query, text, _, { sentenceid: id, from }) => {
    texts[id] = replaceNext(texts[id] ?? '', query, text, from)?.text ?? ''
    const sentences = texts.map((now, at) => spoken(at, now))
    redraw({ state: { ...tab.state, sentences } })
  })
  const redraw = draw(Tab, { ...tab, onReplaceCurrent })
  await search('ada', '1/3')
  // The new text contains the query, so a search from the start of the sentence would find the
  // same place again and again.
  await writeReplacement('Ada Lovelace')
  const replace = async (count: string) => {
    document.querySelector<HTMLElement>('.chip')?.click()
    await vi.waitFor(() => expect(textOf('.count')).toBe(count))
  }
  // The count is of sentences, not places: four places lie in three sentences. The first sentence
  // has a second "Ada", so the count stays at 1/3 until that is replaced too.
  await replace('1/3')
  await replace('2/3')
  buttonNamed('Next').click()
  await vi.waitFor(() => expect(textOf('.count')).toBe('3/3'))
  // No place is left ahead, so the count shows 0. Another press must not go back to the skipped
  // sentence or to text already replaced, which is why the parent hears of three replacements in
  // all.
  await replace('0/3')
  await replace('0/3')
  expect(texts).toEqual(['Ada Lovelace met Ada Lovelace.', 'Ada left.', 'Ada Lovelace stayed.'])
  expect(onReplaceCurrent).toHaveBeenCalledTimes(3)
})

test('a place that reads already as it should counts as replaced', async () => {
  const onReplaceCurrent = vi.fn<(...replaced: unknown[]) => void>()
  const sentences = ['Voxiny and voxiny.', 'voxiny'].map((text, id) => spoken(id, text))
  draw(Tab, { ...transcriptTab({ sentences }), onReplaceCurrent })
  await search('voxiny', '1/2')
  await writeReplacement('Voxiny')
  const replace = () => document.querySelector<HTMLElement>('.chip')?.click()
  // The first hit reads "Voxiny" already, so the parent is not asked. The next press goes on from
  // position 6, behind that word, and finds the second one in the same sentence.
  replace()
  expect(onReplaceCurrent).not.toHaveBeenCalled()
  replace()
  const place = { channelid: 0, sentenceid: 0, from: 'Voxiny'.length }
  expect(onReplaceCurrent).toHaveBeenCalledExactlyOnceWith('voxiny', 'Voxiny', 0, place)
})

test('a corrected sentence keeps its sheet until it is saved', async () => {
  const onSaveSentence = vi.fn<(...edit: unknown[]) => void>()
  const before = spoken(0, 'wrong words')
  const tab = transcriptTab({ sentences: [before] })
  const redraw = draw(Tab, { ...tab, onSaveSentence })
  const open = () => document.querySelector<HTMLTextAreaElement>('.edit-sentence textarea')
  await vi.waitFor(() => buttonNamed('Edit').click())
  await vi.waitFor(() => expect(open()?.value).toBe('wrong words'))
  type(open(), 'right words ')

  // The tab learns that saving has begun while its own call is still running. Saving that ends
  // without the new text in the sentences means that it failed.
  onSaveSentence.mockImplementation(() => redraw({ state: { ...tab.state, saving: true } }))
  buttonNamed('Save').click()
  // The space at the end is cut off for saving but stays in the field, as the check after the
  // failure shows.
  expect(onSaveSentence).toHaveBeenCalledExactlyOnceWith(0, 'right words', null, null, 0, before)
  redraw({ state: tab.state })
  // It failed: the text is still there and can be saved again.
  await vi.waitFor(() => buttonNamed('Save').click())
  await vi.waitFor(() => expect(onSaveSentence).toHaveBeenCalledTimes(2))
  expect(open()?.value).toBe('right words ')
  // The sheet closes when the sentence itself comes back with the saved text.
  redraw({ state: { ...tab.state, sentences: [{ ...before, text: 'right words' }] } })
  await vi.waitFor(() => expect(open()).toBeNull())
})

test('a place that something refers to is shown once the whole transcript is there', async () => {
  const onCitationSeek = vi.fn<(seconds: number) => void>()
  const sentences = longTranscript(3000)
  // The first hundred sentences end at 300 seconds, far before the place at 6000.5, so the tab has
  // to wait instead of going to the nearest row.
  const first = transcriptTab({ sentences: sentences.slice(0, 100), loaded: false, loading: true })
  const redraw = draw(Tab, { ...first, citationAnchor: { timeMs: 6_000_500 }, onCitationSeek })
  await vi.waitFor(() => expect(rowWith('0 is when')).toBeDefined())
  expect(onCitationSeek).not.toHaveBeenCalled()
  redraw({ state: transcriptTab({ sentences }).state })
  await vi.waitFor(() => expect(rowWith('2000 is when')).toBeDefined())
  // The anchor is in milliseconds, the seek in seconds. It must happen once, though the state
  // changes while the tab waits.
  expect(onCitationSeek).toHaveBeenCalledExactlyOnceWith(6000.5)
})

// Each row holds a title, the props that differ and the text expected. A failure that cannot be
// retried has words of its own, and a success without sentences is told apart from one still on
// its way.
test.for([
  ['it is on its way', { transcriptStatus: 'processing' }, 'Transcribing...'],
  ['it failed', { transcriptStatus: 'failed' }, 'Failed. Please retry'],
  [
    'it failed for good',
    { transcriptStatus: 'failed', canRetry: false },
    'Failed. Contact support',
  ],
  ['nobody said anything', { transcriptStatus: 'success' }, 'No transcript'],
] as const)('without sentences the tab says that %s', async ([, props, text]) => {
  draw(Tab, { ...transcriptTab({}), ...props })
  await vi.waitFor(() => expect(textOf('.list')).toContain(text))
})
