import { apiRequest } from '@/common/request'
import { otherOptionId } from '@/common/types/profileOptions'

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

/** Whoever leaves early has answered only some. True when the service has them. */
export async function sendAnswers({ source, age, industry, position }: SurveyAnswers) {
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
  const { code } = await apiRequest({ url: 'api/profile/submit', method: 'POST', data })
  return code === 200
}

export function ownWords({ id, other }: SurveyAnswer): string | undefined {
  return (id === otherOptionId && other) || undefined
}
