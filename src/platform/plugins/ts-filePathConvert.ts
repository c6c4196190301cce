import { pathOfAddress } from '../files/paths'

/** The path of a file that an address of the system means; "" for another app's. */
export const getFilePath = pathOfAddress
