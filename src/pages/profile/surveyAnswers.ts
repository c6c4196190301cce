import { fetchUserInfo } from '@/common/account/accountApi'
import { sendForAccount } from '@/common/account/accountWork'
import { lookUp } from '@/common/lookup'
import { apiRequest } from '@/common/request'
import { otherOptionId } from '@/common/types/profileOptions'
import { readProfile } from '@/store/userInfo'

export interface SurveyAnswer {
  /** Of the option; 0 for none, `otherOptionId` for the user's own words. */
  id: number
  /** Stays when an option is chosen later, and counts only while "other" is. */
  other: string
}

export type SurveyAnswers = Record<'source' | 'age' | 'industry' | 'position', SurveyAnswer>

export function noAnswers(): SurveyAnswers {
  const none = () => ({ id: 0, other: '' })
  return { source: none(), age: none(), industry: none(), position: none() }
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
