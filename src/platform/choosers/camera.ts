import { h, type Component } from 'vue'
import { asFailure, PhoneError } from '../failure'
import { whileAskingFor } from '../permissions'
import { openModal } from '../surfaces/systemLayer'

/**
 * Shows what the camera sees until the view ends, with what it was opened for or without. Rejects when
 * there is no camera, or none any more: with code 1101005 when the user has refused it.
 */
export async function lookThroughCamera<Result>(view: Component): Promise<Result | undefined> {
  const stream = await openCamera()
  try {
    return await resultOf<Result>(view, stream)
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

function resultOf<Result>(view: Component, stream: MediaStream): Promise<Result | undefined> {
  return new Promise((resolve, reject) => {
    const end = (result?: Result) => {
      surface.close()
      resolve(result)
    }
    const fail = (reason: unknown) => {
      surface.close()
      reject(reason)
    }
    // Pulled out, taken by the system or forbidden by the user.
    for (const track of stream.getTracks()) {
      track.addEventListener('ended', () => fail(new PhoneError('the camera is gone')))
    }
    const surface = openModal(() => h(view, { stream, onEnd: end, onFail: fail }), end)
  })
}
