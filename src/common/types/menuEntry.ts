import type { MessageKey } from '../i18n/messages'

/** An entry of the menu in the Mine tab. */
export interface MenuEntry {
  /** A glyph of `voxiny-icon`; for a shortcut, a picture in the folder /static/home/. */
  icon: string
  name: Extract<MessageKey, `home.jumpList.${string}`>
  /** What a tap on it opens, such as "feedback". */
  type: string
}
