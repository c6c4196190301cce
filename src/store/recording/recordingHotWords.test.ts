/*
 * Checks the life of a vocabulary with real calls that are only spied on: it must survive two
 * overlapping requests for one lexicon, and be given back once the recording is over.
 */
import { expect, test, vi } from 'vitest'
import { createLexicon, readLexicon, releaseVocabulary } from '@/common/hotWords/hotWordsApi'
import { jsonField } from '@/common/json'
import { signIn } from '@/testing/signIn'
import { userInfo } from '../userInfo'
import { getUserInfo } from '../userStore'
import { storedUserToken, workspaceBoot } from '../workspaceSession'
import {
  activeLexiconId,
  prepareDefaultHotWord,
  releaseActiveVocabulary,
  switchLexicon,
  trackRecordingPrepareDuration,
} from './recordingHotWords'
import { vocabularyId } from './recordingState'

vi.mock('@/common/hotWords/hotWordsApi', { spy: true })

test('the service keeps the words of a lexicon as long as the recording needs them, and no longer', async () => {
  await signIn()
  await getUserInfo()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
  const { data } = await createLexicon({ title: 'Work', words: 'Voxiny' }, 'personal')
  const { id } = readLexicon(jsonField(data, 'item'))
  userInfo.default_hot_word_lexicon_id = id

  // Not awaited, so the switch overtakes it. The outdated result must not release the vocabulary,
  // which both requests share.
  prepareDefaultHotWord()
  await switchLexicon(id)
  // Waits for the preparation too, so that a wrong release would have happened before the check.
  await trackRecordingPrepareDuration(Date.now())
  expect(activeLexiconId.value).toBe(id)
  expect(releaseVocabulary).not.toHaveBeenCalled()

  // What comes after the end of the recording isn't kept either.
  const known = vocabularyId.value
  // The release cancels this preparation while it is under way. Its vocabulary still arrives, and
  // must be released instead of becoming active.
  prepareDefaultHotWord()
  await releaseActiveVocabulary()
  await trackRecordingPrepareDuration(Date.now())
  expect([activeLexiconId.value, vocabularyId.value]).toEqual([0, ''])
  expect(releaseVocabulary).toHaveBeenLastCalledWith(known, 'personal', storedUserToken())
})
