/*
 * Checks how a changed recording setting is merged with the settings the service holds. The
 * request function is replaced: a GET returns whatever the current test has put into answer, and
 * any other method records the settings it was sent in saved. The tests then compare what was
 * saved with what the composable shows, for late, failing and incomplete data.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { apiRequest, type ApiResponse } from '@/common/request'
import { writeAccountConfigCache } from '@/store/accountConfig'
import { audioLanguages } from '@/store/appStore'
import { writeLoginToken } from '@/store/workspaceSession'
import { useRecordingSettings } from './useRecordingSettings'

vi.mock('@/common/request', { spy: true })

const failure = { code: -1, message: 'no network', data: null }
const ok = (data: unknown) => ({ code: 200, message: '', data })

/** What the service answers when the settings are asked for. */
let answer: () => Promise<ApiResponse>
const saved: unknown[] = []

beforeEach(() => {
  // The array is a constant shared by the tests, so it is emptied in place.
  saved.length = 0
  writeLoginToken('a login')
  writeAccountConfigCache({ font_size: 'medium' })
  audioLanguages.value = ['en', 'ja'].map((code) => ({ code, label: code }))
  vi.mocked(apiRequest).mockImplementation(async ({ method, data }) => {
    if (method === 'GET') return answer()
    saved.push((data as { data: unknown }).data)
    return ok(null)
  })
})

test('a change that is made while the settings load goes onto those that come', async () => {
  // The promise runs its callback at once, so arrive is the real resolve before anyone calls it.
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  answer = () => late.then(() => ok({ default_language: 'auto', of_later_versions: [1] }))
  const { change, fontSize, generateOverview, transcriptLanguage } = useRecordingSettings()
  expect(fontSize.value).toBe('medium')
  // Not awaited yet: the GET is still pending, so the change is made before the settings have
  // come.
  const changing = change({ generate_overview_enabled: false })
  arrive()
  await changing
  // "auto" is not among the languages en and ja, so the save replaces it with "en". The field this
  // code does not know is sent back untouched.
  const settings = { default_language: 'en', of_later_versions: [1] }
  expect(saved).toEqual([{ ...settings, generate_overview_enabled: false }])
  expect([generateOverview.value, transcriptLanguage.value]).toEqual([false, 'en'])
})

test('nothing is saved onto settings that could not be read, until they can', async () => {
  answer = async () => failure
  const { change, fontSize } = useRecordingSettings()
  await change({ font_size: 'large' })
  // The font size is still the cached one, as a change shows only after the service has accepted
  // it.
  expect([saved, fontSize.value]).toEqual([[], 'medium'])
  answer = async () => ok({ default_language: 'ja' })
  await change({ font_size: 'large' })
  expect(saved).toEqual([{ default_language: 'ja', font_size: 'large' }])
  expect(fontSize.value).toBe('large')
})

test('without the list of languages, the chosen one stays', async () => {
  // With no list to check against, "ja" must not be taken for a language that is no longer
  // recognised.
  audioLanguages.value = []
  answer = async () => ok({ default_language: 'ja' })
  await useRecordingSettings().change({ font_size: 'large' })
  expect(saved).toEqual([{ default_language: 'ja', font_size: 'large' }])
})
