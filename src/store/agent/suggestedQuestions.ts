import { authorisedAgentRequest } from '@/common/agent/agentApi'
import { coerceObject, trimmedString } from '@/common/json'
import { apiRequest, type ApiResponse } from '@/common/request'
import type { Locale } from '@/texts'
import type { AgentOwner } from './agentOwner'

/** Something to ask when nothing comes to mind. */
export interface SuggestedQuestion {
  /** As it is offered. */
  label: string
  /** As it is asked. */
  prompt: string
}

/** Where it is offered: on the home page, while recording or on a record. */
export type QuestionCategory = 'ai' | 'recording' | 'detail'

const mostQuestions = 3

/** On the home page, also those who haven't signed in get some. */
export function fetchSuggestedQuestions(
  owner: AgentOwner,
  category: QuestionCategory,
  locale: Locale,
): Promise<ApiResponse> {
  const request = {
    url: 'api/ai/default-questions',
    method: 'GET',
    data: { category },
    header: { locale },
  } as const
  if (owner.loggedIn || category !== 'ai') return authorisedAgentRequest(owner, request)
  return apiRequest({ ...request, header: { locale, Authorization: '' } })
}

export function parseSuggestedQuestions(
  data: unknown,
  category: QuestionCategory,
): SuggestedQuestion[] {
  const { questions } = coerceObject(data)
  if (!Array.isArray(questions)) return []
  return questions
    .map(coerceObject)
    .map((entry) => [trimmedString(entry.question), trimmedString(entry.description)] as const)
    .filter(([question]) => question)
    .slice(0, mostQuestions)
    .map(([question, description]) => {
      const other = description || question
      return category === 'detail'
        ? { label: other, prompt: question }
        : { label: question, prompt: other }
    })
}
