import { openFiles } from './platform/files/files'
import { openStorage } from './platform/storage'

/** The app's modules read storage and files as they load, so the phone is ready before them. */
await Promise.all([openStorage(), openFiles()])
await import('./main')
