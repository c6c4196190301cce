import { currentLocale } from '../i18n'

/** A name within a sentence. */
export const quoted = (name: string) => (currentLocale() === 'en-US' ? `“${name}”` : `「${name}」`)
