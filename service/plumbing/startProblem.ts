/** Why the service can't start, in words for the person who started it. */
export class StartProblem extends Error {
  override name = 'StartProblem'
  code: string | undefined

  constructor(message: string, code?: string) {
    super(message)
    this.code = code
  }
}
