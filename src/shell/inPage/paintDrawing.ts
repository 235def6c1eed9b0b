/**
 * Paints a drawing once, to see how long that takes. Gives nothing for one that a page may show itself, and
 * for others a drawing of the same size that holds nothing but its pixels. Runs in a page apart, as text: it
 * may use nothing from outside its body.
 * @param width how many pixels of a row are wanted in any case
 */
export async function paintDrawing(
  address: string,
  countShapes: (drawing: Element) => number,
  width?: number,
): Promise<string> {
  /** More than any honest drawing has, and no more than a browser paints within moments. */
  const MAX_SHAPES = 8_000
  /** So few can take long only because the machine is busy. */
  const FEW_SHAPES = 1_000
  const TRIAL_PIXELS = 500_000
  const PICTURE_PIXELS = 1_000_000
  const MAX_EDGE = 4096
  const request = new XMLHttpRequest()
  request.open('GET', address)
  request.responseType = 'document'
  await new Promise((resolve) => {
    request.addEventListener('loadend', resolve)
    request.send()
  })
  const drawing = request.responseXML!
  const root = drawing.documentElement as unknown as SVGSVGElement
  const shapes = countShapes(root)
  const isTrial = width === undefined
  const isLive = isTrial && shapes <= MAX_SHAPES
  const patience = shapes < FEW_SHAPES ? 1_000 : 200

  /** Leaves what an animation leads to. */
  function end(change: SVGElement): void {
    const target =
      drawing.getElementById(change.getAttribute('href')?.slice(1) ?? '') ?? change.parentElement!
    const name = change.getAttribute('attributeName')
    const last = change.getAttribute('to') ?? change.getAttribute('values')?.split(';').at(-1)
    if (name && last && change.localName !== 'animateTransform') target.setAttribute(name, last)
    change.remove()
  }
  root.querySelectorAll<SVGElement>('animate, animateTransform, animateMotion, set').forEach(end)
  const ended = drawing.createElementNS(root.namespaceURI, 'style')
  ended.textContent =
    '* { animation-delay: -1e6s !important; animation-iteration-count: 1 !important; animation-fill-mode: both !important }'
  root.append(ended)

  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`
  await image.decode()
  const size = { width: image.naturalWidth, height: image.naturalHeight }
  const pixels = isLive ? TRIAL_PIXELS : PICTURE_PIXELS
  const scale = Math.min(
    isTrial ? Math.sqrt(pixels / size.width / size.height) : width / size.width,
    MAX_EDGE / Math.max(size.width, size.height),
  )
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(size.width * scale)
  canvas.height = Math.ceil(size.height * scale)
  // Otherwise the browser's one graphics process would paint it, for all windows.
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  function paintQuickly(): boolean {
    const begun = performance.now()
    context.clearRect(0, 0, canvas.width, canvas.height)
    context.drawImage(image, 0, 0, canvas.width, canvas.height)
    context.getImageData(0, 0, 1, 1)
    return performance.now() - begun < patience
  }
  // The first time, fonts may be loading or the machine be busy.
  const isQuick = paintQuickly() || (isLive && paintQuickly())
  if (isLive && isQuick) return ''

  // What places a drawing stays, so that its picture takes the same place.
  for (const { name } of Array.from(root.attributes))
    if (!['xmlns', 'width', 'height', 'preserveAspectRatio'].includes(name))
      root.removeAttribute(name)
  root.setAttribute('viewBox', `0 0 ${size.width} ${size.height}`)
  const picture = drawing.createElementNS(root.namespaceURI, 'image')
  picture.setAttribute('width', `${size.width}`)
  picture.setAttribute('height', `${size.height}`)
  // A page that nobody sees is made to wait a second for `toBlob`.
  picture.setAttribute('href', canvas.toDataURL())
  root.replaceChildren(picture)
  return new XMLSerializer().serializeToString(root)
}
