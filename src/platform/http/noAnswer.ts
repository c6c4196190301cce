import { asFailure, type Failure } from '../failure'

/**
 * No answer came, so nobody knows whether the server acted. `errCode` is below 0 and `errMsg` holds
 * "request:fail": callers tell a refusal from an unknown outcome by them.
 */
export interface NoAnswer extends Failure {
  answered: false
}

export function noAnswer(reason: unknown): NoAnswer {
  const name = reason instanceof Error ? reason.name : ''
  if (name === 'TimeoutError') return noAnswerWith(-5, 'timeout')
  if (name === 'AbortError') return noAnswerWith(-2, 'abort')
  return noAnswerWith(-1, asFailure(reason).errMsg)
}

function noAnswerWith(errCode: number, why: string): NoAnswer {
  return { answered: false, errCode, errMsg: `request:fail ${why}` }
}
