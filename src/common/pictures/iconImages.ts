import { hostFor } from '../hosts'

/** With a leading "/" the picture comes with the app, else from the images host. */
const iconImages = {
  google: '/static/login/google.svg',
}

/** The address of another company's logo. */
export function iconImageUrl(name: keyof typeof iconImages): string {
  const path = iconImages[name]
  return path.startsWith('/') ? path : `${hostFor('images')}${path}`
}
