/*
 * Opens the service agreement or the privacy policy in the app's web page, under a title in the
 * current language.
 */
import { pageUrl } from '@/platform/pages/address'
import { openPage } from '@/platform/pages/pages'
import { agreementAddress } from '../hosts'
import { translate } from '../i18n'

export function openAgreementPage(kind: 'service' | 'privacy') {
  const url = agreementAddress(kind)
  const title = translate(kind === 'service' ? 'about.userAgree' : 'about.privacyPolicy')
  void openPage(pageUrl('/pages/webview/webview', { url, title }))
}
