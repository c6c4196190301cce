declare module 'vitest' {
  export interface ProvidedContext {
    servicePort: number
  }
}

export {}
