export { isConnected } from '../network'
