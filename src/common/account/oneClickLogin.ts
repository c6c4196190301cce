import { resolveLoginRegion } from '../region'

let prefetchTimer = 0

/** Mainland for certain: the user is not offered the other region. */
export function isFixedMainland(): boolean {
  const { region, showSwitch } = resolveLoginRegion()
  return region === 'mainland' && !showSwitch
}

/** Gets the masked phone number ready, once the start has had its turn. */
export function prefetchOneClickLogin() {
  if (!isFixedMainland() || prefetchTimer) return
  prefetchTimer = setTimeout(() => {
    prefetchTimer = 0
    initOneClickLogin()
  }, 2500)
}

export function initOneClickLogin() {}
