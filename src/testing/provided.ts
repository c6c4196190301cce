import 'vitest'

declare module 'vitest' {
  export interface ProvidedContext {
    servicePort: number
  }
}
