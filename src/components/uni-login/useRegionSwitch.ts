import { ref } from 'vue'
import { hostFor } from '@/common/hosts'
import { syncPushTags } from '@/common/push/pushTags'
import { resolveLoginRegion, unlockRegionSwitch } from '@/common/region'
import { storeServerChoice } from '@/common/serverChoice'
import type { Region } from '@/config/hosts'
import { refreshWidgetClickBindings } from '@/platform/plugins/ts-desktop'

/** Which backend the login goes to. Three quick taps on the logo offer the choice to everybody. */
export function useRegionSwitch() {
  const region = ref<Region>('international')
  const isSwitchShown = ref(false)
  let taps = 0
  let lastTap = 0

  function readRegion() {
    const decision = resolveLoginRegion()
    region.value = decision.region
    isSwitchShown.value = decision.showSwitch
    taps = 0
  }

  function storeRegion(chosen: Region) {
    region.value = chosen
    storeServerChoice('login_region', chosen)
    syncPushTags()
    refreshWidgetClickBindings(hostFor('images'))
  }

  function tapLogo() {
    if (isSwitchShown.value) return
    const now = Date.now()
    taps = now - lastTap <= 1000 ? taps + 1 : 1
    lastTap = now
    if (taps < 3) return
    unlockRegionSwitch()
    isSwitchShown.value = true
  }

  return { region, isSwitchShown, readRegion, storeRegion, tapLogo }
}
