import { lookThroughCamera } from './camera'
import Viewfinder from './Viewfinder.vue'

/** Takes a picture with the camera of a computer; none when the user closes it. */
export async function takePhoto(): Promise<File[]> {
  const photo = await lookThroughCamera<Blob>(Viewfinder)
  return photo ? [new File([photo], `${Date.now()}.jpg`, { type: photo.type })] : []
}
