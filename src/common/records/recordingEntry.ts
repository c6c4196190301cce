import { openPage, openPages } from '@/platform/pages/pages'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'
import { openLogin } from '../account/loginHost'
import { trackClick } from '../tracking/tracking'

/** The record button. Who is offline can record without being signed in. */
export function openRecordingPage() {
  if (isConnected() && !userInfo.isLogin) {
    trackClick('点击录音触发登录', { page_model: 10000004 })
    openLogin(`/${openPages().at(-1)?.route ?? 'pages/index/index'}`)
    return
  }
  void openPage('/pages/recording/index', { animation: 'slide-in-bottom' })
}
