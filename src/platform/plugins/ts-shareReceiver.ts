export { clearLastSharedFiles, getLastSharedFiles } from '../sharedFiles'
