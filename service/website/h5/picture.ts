/** What the browsers of phones draw at most: pixels in all, and along one side. */
const mostPixels = 16_000_000
const longestSide = 32_000

/** Draws an SVG, at twice its size where that isn't too large. */
export async function drawSvg(svg: string, width: number, height: number, background: string) {
  const scale = Math.min(
    2,
    longestSide / Math.max(width, height),
    Math.sqrt(mostPixels / (width * height)),
  )
  const image = new Image()
  // A "blob:" address would make the canvas unreadable.
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`
  await image.decode()

  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(width * scale)
  canvas.height = Math.ceil(height * scale)
  const context = canvas.getContext('2d')
  if (!context) throw new Error('There is no room for the picture')
  context.fillStyle = background
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas
}
