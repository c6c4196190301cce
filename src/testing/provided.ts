declare module 'vitest' {
  export interface ProvidedContext {
    servicePort: number
    /** Address of the server that answers oddly. */
    oddServer: string
  }
}

export {}
