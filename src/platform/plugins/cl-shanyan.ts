import { h } from 'vue'
import CarrierPage from '../surfaces/CarrierPage.vue'
import { showDialog } from '../surfaces/dialog'
import { openModal, type SystemSurface } from '../surfaces/systemLayer'
import { vendorAccounts, vendorCode, type VendorAccount } from '../vendors'

export interface CarrierResult {
  /** 1000 is success, 1011 that the user left. */
  code: number
  data?: { token: string }
}

export interface CarrierPhone {
  code: number
  data?: {
    /** With its middle hidden. */
    number: string
    telecom: string
    /** The carrier's own agreement. */
    protocolName: string
    protocolUrl: string
  }
}

export interface CarrierPageConfiguration {
  loginText: string
  /** The user has agreed before. */
  isAgreed: boolean
  /** Leads away from the carrier; its id goes to whom `setCallEventUIBlock` named. */
  otherLogin: { id: number; text: string }
  /** What has to be agreed to. */
  policies: {
    intro: string
    join: string
    links: { title: string; url: string }[]
  }
  /** Asks who hasn't agreed yet. */
  agreementConfirm: { title: string; message: string; rejectText: string; acceptText: string }
}

const success = 1000
const notAvailable = 1001
const userLeft = 1011
const noToken = 1003

/** Signs in with the number of the SIM card. The local service stands in for the carriers. */
export class ShanYanSDKModule {
  private page?: SystemSurface
  /** Grows with every page that is asked for or closed. */
  private turn = 0
  private widgetTapped: (id: number) => void = () => {}

  async initWithAppId(_appId: string, callback: (result: CarrierResult) => void) {
    const accounts = await vendorAccounts('carrier')
    callback({ code: accounts.length > 0 ? success : notAvailable })
  }

  /** The carriers that the service plays have no agreement of their own. */
  async getPhoneInfo(callback: (phone: CarrierPhone) => void) {
    const [account] = await vendorAccounts('carrier')
    if (!account) {
      callback({ code: notAvailable })
      return
    }
    const number = maskedPhone(account)
    callback({ code: success, data: { number, telecom: '', protocolName: '', protocolUrl: '' } })
  }

  setCallEventUIBlock(callback: (widgetId: number) => void) {
    this.widgetTapped = callback
  }

  /** Opens the carrier's page over everything else. It closes with the user's answer. */
  async quickAuthLoginWithConfigure(
    configuration: CarrierPageConfiguration,
    opened: (result: CarrierResult) => void,
    ended: (result: CarrierResult) => void,
  ) {
    this.finishAuthActivity()
    const { turn } = this
    const accounts = await vendorAccounts('carrier')
    if (turn !== this.turn) return
    if (accounts.length === 0) {
      opened({ code: notAvailable })
      return
    }
    const leave = () => {
      this.finishAuthActivity()
      ended({ code: userLeft })
    }
    const login = async (account: VendorAccount, isAgreed: boolean) => {
      if (!isAgreed && !(await agrees(configuration))) return
      if (turn !== this.turn) return
      this.finishAuthActivity()
      const token = await vendorCode('carrier', account)
      ended(token ? { code: success, data: { token } } : { code: noToken })
    }
    const page = {
      ...configuration,
      phones: accounts.map((account) => ({ ...account, detail: maskedPhone(account) })),
      onLeave: leave,
      onLogin: login,
      onOtherLogin: () => {
        this.finishAuthActivity()
        this.widgetTapped(configuration.otherLogin.id)
      },
    }
    this.page = openModal(() => h(CarrierPage, page), leave)
    opened({ code: success })
  }

  /** Closes the page without a result. */
  finishAuthActivity() {
    this.turn++
    this.page?.close()
    this.page = undefined
  }
}

async function agrees({ agreementConfirm: texts }: CarrierPageConfiguration): Promise<boolean> {
  const { title, message, acceptText, rejectText } = texts
  const question = { title, content: message, confirmText: acceptText, cancelText: rejectText }
  return (await showDialog(question).closed) === 'confirm'
}

function maskedPhone({ detail }: VendorAccount): string {
  return detail.replace(/^(\d{3})\d{4}/, '$1****')
}
