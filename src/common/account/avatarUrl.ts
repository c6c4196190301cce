const placeholder = '/static/photo-1.jpg'
const placeholders = ['', placeholder, '/static/photo-1.png']

/** The service names pictures by an address or by their path on the images host, `base`. */
export function resolveAvatarUrl(avatar: string, base: string): string {
  const name = avatar.trim()
  if (placeholders.includes(name)) return placeholder
  if (/^(https?:\/\/|blob:|data:|file:\/\/)/i.test(name)) return name
  return `${base.replace(/\/+$/, '')}/${name.replace(/^\/+/, '')}`
}
