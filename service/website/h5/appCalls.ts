type AppFunction = (...args: never[]) => unknown

/**
 * The app can't reach into this page, which has no origin: it posts the name of the function to
 * call. Where it can, it calls the window's own function of that name.
 */
export function offerToApp(functions: Record<string, AppFunction>) {
  Object.assign(window, functions)
  addEventListener('message', ({ source, data }: MessageEvent) => {
    const name: unknown = data?.call
    if (source !== parent || typeof name !== 'string' || !Object.hasOwn(functions, name)) return
    const args: never[] = Array.isArray(data.args) ? (data.args as never[]) : []
    functions[name]?.(...args)
  })
}

export function tellApp(type: string, data?: unknown) {
  parent.postMessage({ type, data }, '*')
}
