/** What the browser tells of the phone that it runs on; "" for what it keeps to itself. */
export interface Device {
  osName: string
  osVersion: string
  deviceBrand: string
  deviceModel: string
  deviceType: 'phone' | 'pad' | 'pc'
}

interface DeviceHints {
  platformVersion: string
  model: string
}

declare global {
  interface Navigator {
    /** Browsers that have it leave version and model out of their user agent text. */
    userAgentData?: {
      getHighEntropyValues: (names: (keyof DeviceHints)[]) => Promise<DeviceHints>
    }
  }
}

export const device = readUserAgent(navigator.userAgent)
void askForHints()

/** On iPhones, every browser is Safari inside. */
export const isSafari = () => navigator.vendor.startsWith('Apple')

export function readUserAgent(text: string): Device {
  const [, appleModel = '', appleVersion = ''] = /\((iPhone|iPad);.*? OS ([\d_]+)/.exec(text) ?? []
  const [otherSystem = ''] = /Android|Windows|Mac OS|Linux(?!; Android)/.exec(text) ?? []
  return {
    osName: appleModel ? 'ios' : otherSystem.toLowerCase(),
    osVersion: appleVersion.replaceAll('_', '.'),
    deviceBrand: appleModel ? 'Apple' : '',
    deviceModel: appleModel,
    deviceType: deviceType(text),
  }
}

function deviceType(text: string): Device['deviceType'] {
  if (/iPad|Android(?!.*Mobile)/.test(text)) return 'pad'
  return text.includes('Mobile') ? 'phone' : 'pc'
}

async function askForHints() {
  const hints = await navigator.userAgentData?.getHighEntropyValues(['platformVersion', 'model'])
  if (hints?.platformVersion) device.osVersion = hints.platformVersion
  if (hints?.model) device.deviceModel = hints.model
}
