/** Analytics never fail towards their callers and never block them. */
export function trackPageView(_name: string, _properties?: Record<string, unknown>) {}

export function trackClick(_name: string, _properties?: Record<string, unknown>) {}
