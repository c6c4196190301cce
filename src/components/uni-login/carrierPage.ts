import { oneClickProtocol } from '@/common/account/oneClickLogin'
import { hostFor, webLocalePrefix } from '@/common/hosts'
import { translate } from '@/common/i18n'
import type { CarrierPageConfiguration } from '@/platform/plugins/cl-shanyan'

/** What leads from the carrier's page to the other ways to sign in. */
export const otherLoginWidgetId = 9001

/** How the carrier's page looks and what it asks; the carrier adds its own agreement to ours. */
export function carrierPageConfiguration(isAgreed: boolean): CarrierPageConfiguration {
  const agreements = `${hostFor('website')}/${webLocalePrefix('zh-CN')}about/`
  const links = [
    { title: translate('login.service'), url: `${agreements}service/` },
    { title: translate('login.privacy'), url: `${agreements}privacy/` },
    { title: oneClickProtocol.name, url: oneClickProtocol.url },
  ]
  return {
    loginText: translate('login.oneKey'),
    isAgreed,
    otherLogin: { id: otherLoginWidgetId, text: translate('login.otherLogin') },
    policies: {
      intro: translate('login.agreementText'),
      join: translate('login.agreeText2'),
      links: links.filter(({ title, url }) => title && url),
    },
    agreementConfirm: {
      title: translate('login.agreementConfirmTitle'),
      message: translate('login.oneClickAgreementNotice'),
      rejectText: translate('login.agreementReject'),
      acceptText: translate('login.agreementAcceptAndLogin'),
    },
  }
}
