import { reactive, watch } from 'vue'
import { fetchUserInfo } from '@/common/account/accountApi'
import { sendForAccount } from '@/common/account/accountWork'
import { lookUp } from '@/common/lookup'
import { apiRequest } from '@/common/request'
import { otherOptionId } from '@/common/types/profileOptions'
import { openDraft } from '@/store/drafts'
import { readProfile } from '@/store/userInfo'

export interface SurveyAnswer {
  /** Of the option; 0 for none, `otherOptionId` for the user's own words. */
  id: number
  /** Stays when an option is chosen later, and counts only while "other" is. */
  other: string
}

type SurveyAnswers = Record<'source' | 'age' | 'industry' | 'position', SurveyAnswer>

export function noAnswers(): SurveyAnswers {
  const none = () => ({ id: 0, other: '' })
  return { source: none(), age: none(), industry: none(), position: none() }
}

/** What the user wrote before the app ended is still chosen. It stays until it has been sent. */
export function useSurveyAnswers() {
  const draft = openDraft(['survey'], { source: '', industry: '', position: '' })
  const written = (other: string) => ({ id: other ? otherOptionId : 0, other })
  const { source, industry, position } = draft.texts
  const answers = reactive<SurveyAnswers>({
    ...noAnswers(),
    source: written(source),
    industry: written(industry),
    position: written(position),
  })
  const words = () => ({
    source: ownWords(answers.source) ?? '',
    industry: ownWords(answers.industry) ?? '',
    position: ownWords(answers.position) ?? '',
  })
  watch(words, draft.keep, { flush: 'sync' })
  return { answers, forget: draft.drop }
}

export function isAnswered({ id, other }: SurveyAnswer): boolean {
  return id === otherOptionId ? other.trim() !== '' : id !== 0
}

/** Whoever leaves early has answered only some. */
export function sendAnswers({ source, age, industry, position }: SurveyAnswers) {
  const data = {
    // The service knows this question, but nobody is asked it.
    gender_id: 0,
    age_range_id: age.id,
    industry_id: industry.id,
    job_id: position.id,
    source_id: source.id,
    source_other: ownWords(source),
    industry_other: ownWords(industry),
    job_other: ownWords(position),
  }
  const send = () => apiRequest({ url: 'api/profile/submit', method: 'POST', data })
  const find = lookUp(fetchUserInfo, (user) => readProfile(user).has_profile)
  return sendForAccount(send, { name: 'survey', find })
}

export function ownWords({ id, other }: SurveyAnswer): string | undefined {
  return (id === otherOptionId && other) || undefined
}
