import { expect, test, vi } from 'vitest'
import { followMissingPictures } from './missingPictures'
import { onNetworkChange } from './network'

vi.mock('./network', { spy: true })

test('a picture that could not be loaded comes with the network', async () => {
  followMissingPictures()
  const picture = new Image()
  const address = URL.createObjectURL(new Blob(['no picture']))
  picture.src = address
  document.body.append(picture)
  await expect.element(picture).toHaveAttribute('data-missing')

  const ask = vi.spyOn(picture, 'src', 'set')
  vi.mocked(onNetworkChange).mock.calls[0]?.[0]({ isConnected: true })
  expect(ask).toHaveBeenCalledWith(address)
  picture.src = '/static/icon.svg'
  await expect.element(picture).not.toHaveAttribute('data-missing')
  picture.remove()
})
