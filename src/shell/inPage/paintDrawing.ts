/**
 * Gives a drawing that holds nothing but the picture of the given one, in its size, and still. Runs in a page
 * apart, as text: it may use nothing from outside its body.
 */
export async function paintDrawing(address: string): Promise<string> {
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

  for (const change of root.querySelectorAll<SVGElement>(
    'animate, animateTransform, animateMotion, set',
  )) {
    const target =
      drawing.getElementById(change.getAttribute('href')?.slice(1) ?? '') ?? change.parentElement!
    const name = change.getAttribute('attributeName')
    const end = change.getAttribute('to') ?? change.getAttribute('values')?.split(';').at(-1)
    const type =
      change.localName === 'animateTransform' && (change.getAttribute('type') ?? 'translate')
    if (name && end && change.getAttribute('fill') === 'freeze') {
      target.setAttribute(name, type ? `${type}(${end})` : end)
      target.style.setProperty(name, type ? '' : end)
    }
    change.remove()
  }
  const still = drawing.createElementNS(root.namespaceURI, 'style')
  still.textContent =
    '* { animation-delay: -1e6s !important; animation-iteration-count: 1 !important }'
  root.append(still)

  const image = new Image()
  image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`
  await image.decode()
  const { naturalWidth: width, naturalHeight: height } = image
  const edge = Math.max(width, height)
  // One without a size of its own fills its place, and icons are looked at closely.
  const minEdge = /^[^%]+$/.test(root.getAttribute('width') ?? '') ? 512 : 2048
  const scale = Math.min(MAX_EDGE, Math.max(minEdge, edge * 2)) / edge
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(width * scale)
  canvas.height = Math.ceil(height * scale)
  // Otherwise the browser's one graphics process would paint it, for all windows.
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.drawImage(image, 0, 0, canvas.width, canvas.height)

  // What places a drawing stays, so that its picture takes the same place.
  for (const { name } of Array.from(root.attributes))
    if (!['xmlns', 'width', 'height', 'preserveAspectRatio'].includes(name))
      root.removeAttribute(name)
  root.setAttribute('viewBox', `0 0 ${width} ${height}`)
  const picture = drawing.createElementNS(root.namespaceURI, 'image')
  picture.setAttribute('width', `${width}`)
  picture.setAttribute('height', `${height}`)
  // A page that nobody sees is made to wait a second for `toBlob`.
  picture.setAttribute('href', canvas.toDataURL())
  root.replaceChildren(picture)
  return new XMLSerializer().serializeToString(root)
}
