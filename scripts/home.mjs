import { fileURLToPath } from 'node:url'

/** The folder of the repository. */
export const home = fileURLToPath(new URL('..', import.meta.url))
