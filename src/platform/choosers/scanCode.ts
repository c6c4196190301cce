import { lookThroughCamera } from './camera'
import CodeScanner from './CodeScanner.vue'

/** Gives the text of the first QR code that the camera sees; "" when the user closes it. */
export async function scanCode(): Promise<string> {
  return (await lookThroughCamera<string>(CodeScanner)) ?? ''
}
