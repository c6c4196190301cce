import { vendorSettings } from '@/config/settings'
import { ShanYanSDKModule } from '@/platform/plugins/cl-shanyan'
import { currentRegion, resolveLoginRegion } from '../region'
import { storedUserToken } from '@/store/workspaceSession'
import { apiRequest } from '../request'
import { readTokenLogin } from '../types/signIn'

type OneClickState = 'idle' | 'initializing' | 'prefetching' | 'ready' | 'failed'

/** Gets the phone number ready; each popup opens the carrier's page with an instance of its own. */
const oneClickSdk = new ShanYanSDKModule()
let oneClickState: OneClickState = 'idle'
let oneClickSdkInitialized = false
let oneClickInitTimer = 0

/** The carrier's own agreement; empty texts when it has none. */
export const oneClickProtocol = { name: '', url: '' }

/** Mainland for certain: the user is not offered the other region. */
export function isFixedMainland(): boolean {
  const { region, showSwitch } = resolveLoginRegion()
  return region === 'mainland' && !showSwitch
}

/** Gets the masked phone number ready, once the start has had its turn. */
export function prefetchOneClickLogin() {
  if (!isFixedMainland() || oneClickInitTimer) return
  oneClickInitTimer = setTimeout(() => {
    oneClickInitTimer = 0
    initOneClickLogin()
  }, 2500)
}

/** Does nothing where it is done or under way, and tries again after a failure. */
export function initOneClickLogin() {
  if (currentRegion() !== 'mainland' || storedUserToken()) return
  if (isOneClickPreparing() || oneClickState === 'ready') return
  oneClickState = 'initializing'
  if (oneClickSdkInitialized) {
    prefetchOneClickNumber()
    return
  }
  void oneClickSdk.initWithAppId(vendorSettings.oneClickAppId, ({ code }) => {
    oneClickSdkInitialized = isOneClickSuccessCode(code)
    if (oneClickSdkInitialized) prefetchOneClickNumber()
    else clearOneClickNumber()
  })
}

export function isOneClickPreparing(): boolean {
  return oneClickState === 'initializing' || oneClickState === 'prefetching'
}

function prefetchOneClickNumber() {
  oneClickState = 'prefetching'
  void oneClickSdk.getPhoneInfo(({ code, data }) => {
    if (!isOneClickSuccessCode(code)) {
      clearOneClickNumber()
      return
    }
    oneClickProtocol.name = data?.protocolName ?? ''
    oneClickProtocol.url = data?.protocolUrl ?? ''
    oneClickState = 'ready'
  })
}

function clearOneClickNumber() {
  oneClickProtocol.name = ''
  oneClickProtocol.url = ''
  oneClickState = 'failed'
}

/** Of the preparations; 1022 says that they were done before. */
function isOneClickSuccessCode(code: number): boolean {
  return code === 1000 || code === 1022
}

/** The login token for what the carrier confirmed; "" when the service refuses. */
export async function tradeCarrierToken(token: string): Promise<string> {
  const { code, data } = await apiRequest({
    url: 'api/auth/phone/one-click',
    method: 'POST',
    header: { locale: 'zh-CN' },
    data: { platform: 'android', token },
  })
  return code === 200 ? readTokenLogin(data).token : ''
}
