/** Why the phone could not do something. Below 0, nobody answered: the outcome is unknown. */
export interface Failure {
  errCode: number
  errMsg: string
}

/** A failure on its way through a rejected promise; callers read it as a plain `Failure`. */
export class PhoneError extends Error implements Failure {
  readonly errCode: number
  readonly errMsg: string

  constructor(errMsg: string, errCode = -1) {
    super(errMsg)
    this.name = 'PhoneError'
    this.errCode = errCode
    this.errMsg = errMsg
  }
}

/** Gives whatever was thrown or rejected the form that callers read. */
export function asFailure(reason: unknown): Failure {
  if (reason instanceof PhoneError) return reason
  const errMsg = reason instanceof Error ? reason.message : String(reason)
  return { errCode: -1, errMsg }
}
