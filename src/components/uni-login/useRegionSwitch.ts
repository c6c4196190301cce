/*
 * Holds the login region and whether its switch is shown. `readRegion` overwrites both from the
 * resolved decision and restarts the tap count, while `storeRegion` saves a user's choice before
 * it syncs the push tags and refreshes the widget bindings.
 */
import { ref } from 'vue'
import { hostFor } from '@/common/hosts'
import { syncPushTags } from '@/common/push/pushTags'
import { resolveLoginRegion, unlockRegionSwitch } from '@/common/region'
import { storeServerChoice } from '@/common/serverChoice'
import type { Region } from '@/config/hosts'
import { hiddenTaps } from '@/hooks/hiddenTaps'
import { refreshWidgetClickBindings } from '@/platform/plugins/ts-desktop'

/** Which backend the login goes to. Three quick taps on the logo offer the choice to everybody. */
export function useRegionSwitch() {
  const region = ref<Region>('international')
  const isSwitchShown = ref(false)
  const logoTaps = hiddenTaps(
    3,
    () => {
      unlockRegionSwitch()
      isSwitchShown.value = true
    },
    { longestPause: 1000 },
  )

  function readRegion() {
    const decision = resolveLoginRegion()
    region.value = decision.region
    isSwitchShown.value = decision.showSwitch
    logoTaps.reset()
  }

  function storeRegion(chosen: Region) {
    region.value = chosen
    storeServerChoice('login_region', chosen)
    syncPushTags()
    refreshWidgetClickBindings(hostFor('images'))
  }

  return {
    region,
    isSwitchShown,
    readRegion,
    storeRegion,
    // Once the switch is shown, the short circuit keeps further taps from being counted.
    tapLogo: () => isSwitchShown.value || logoTaps.tap(),
  }
}
