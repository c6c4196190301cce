/*
 * Turns an icon's name into an address that an image can load. The table of paths is the one
 * source: the type of the names and the list of them are both derived from it, so a new icon needs
 * one new row.
 */
import { hostFor } from '../hosts'

/** Packaged with the app when they begin with "/", else below the host of the pictures. */
const icons = {
  dingtalk: 'image/app-icon/dd.png',
  dropbox: 'image/app-icon/dropbox.png',
  feishu: 'image/app-icon/fs.png',
  google: 'image/app-icon/google.png',
  googleDocs: 'image/app-icon/googleDocs.png',
  googleMeet: '/static/meeting/google-meet.png',
  line: 'image/app-icon/line.png',
  lineContact: '/static/qa/line.jpg',
  linkedin: 'image/app-icon/linkedin.png',
  microsoftTeams: '/static/meeting/microsoft-teams.png',
  more: 'image/app-icon/more.png',
  notion: 'image/app-icon/notion.png',
  onenote: 'image/app-icon/onenote.png',
  qq: 'image/app-icon/qq.png',
  telegram: 'image/app-icon/telegram.png',
  tencentMeeting: 'image/app-icon/tenguxn.png',
  webexMeeting: '/static/meeting/webex.png',
  wechat: 'image/app-icon/wechat.png',
  whatsapp: 'image/app-icon/whatsapp.png',
  x: 'image/app-icon/x.png',
  zoomMeeting: '/static/meeting/zoom.png',
}

export type IconName = keyof typeof icons

/** The picture of another company's app or service. */
export function iconImageUrl(name: IconName): string {
  // "/static/qa/line.jpg" stays as it is; "image/app-icon/x.png" gets the images host in front.
  const path = icons[name]
  return path.startsWith('/') ? path : `${hostFor('images')}${path}`
}

/**
 * `Object.keys` is typed as plain strings, hence the cast.
 */
export const iconNames = Object.keys(icons) as IconName[]
