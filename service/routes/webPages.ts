import { hosts } from '../hosts.ts'
import { webPages } from '../website/webPages.ts'

/** All pages have this address: which one it is stands behind the "#", which browsers keep. */
hosts.h5.get('/', async (c) => c.html(await webPages()))
