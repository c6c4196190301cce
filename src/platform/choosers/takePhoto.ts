import { h } from 'vue'
import { asFailure, PhoneError } from '../failure'
import { whileAskingFor } from '../permissions'
import { openModal } from '../surfaces/systemLayer'
import Viewfinder from './Viewfinder.vue'

/** Takes a picture with the camera of a computer; none when the user closes it. */
export async function takePhoto(): Promise<File[]> {
  const stream = await openCamera()
  try {
    const photo = await photoOf(stream)
    return photo ? [new File([photo], `${Date.now()}.jpg`, { type: photo.type })] : []
  } finally {
    for (const track of stream.getTracks()) track.stop()
  }
}

async function openCamera() {
  const video = { facingMode: 'environment', width: { ideal: 1920 } }
  try {
    return await whileAskingFor('camera', () => navigator.mediaDevices.getUserMedia({ video }))
  } catch (reason) {
    const isRefused = reason instanceof DOMException && reason.name === 'NotAllowedError'
    throw new PhoneError(asFailure(reason).errMsg, isRefused ? 1101005 : -1)
  }
}

function photoOf(stream: MediaStream): Promise<Blob | undefined> {
  return new Promise((resolve, reject) => {
    const end = (photo?: Blob) => {
      surface.close()
      resolve(photo)
    }
    const lose = () => {
      surface.close()
      reject(new PhoneError('the camera is gone'))
    }
    // Pulled out, taken by the system or forbidden by the user.
    for (const track of stream.getTracks()) track.addEventListener('ended', lose)
    const surface = openModal(() => h(Viewfinder, { stream, onEnd: end }), end)
  })
}
