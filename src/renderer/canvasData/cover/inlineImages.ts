const THUMB_INLINE_MAX_EDGE = 1024
const QUALITY = 0.8
const LOAD_LIMIT_MS = 4_000

/** Nothing for a picture that may not be read back. */
function draw(image: HTMLImageElement): string | undefined {
  const { naturalWidth: width, naturalHeight: height } = image
  const scale = Math.min(1, THUMB_INLINE_MAX_EDGE / Math.max(width, height))
  const surface = document.createElement('canvas')
  surface.width = Math.max(1, Math.round(width * scale))
  surface.height = Math.max(1, Math.round(height * scale))
  try {
    surface.getContext('2d')!.drawImage(image, 0, 0, surface.width, surface.height)
    return surface.toDataURL('image/jpeg', QUALITY)
  } catch {
    return undefined
  }
}

/** The same picture, asked for in a way that lets it be read back. */
function loadReadable(address: string): Promise<HTMLImageElement | undefined> {
  return new Promise((resolve) => {
    const image = new Image()
    image.crossOrigin = 'anonymous'
    image.addEventListener('load', () => resolve(image))
    image.addEventListener('error', () => resolve(undefined))
    setTimeout(resolve, LOAD_LIMIT_MS)
    image.src = address
  })
}

async function toDataUrl(image: HTMLImageElement): Promise<string | undefined> {
  const drawn = image.naturalWidth > 0 ? draw(image) : undefined
  if (drawn) return drawn
  const readable = await loadReadable(image.src)
  return readable?.naturalWidth ? draw(readable) : undefined
}

/** Puts pictures of other sites into the page itself, for a snapshot can't read them. Answers the way back. */
export async function inlineImages(images: HTMLImageElement[]): Promise<() => void> {
  const before = new Map<HTMLImageElement, { address: string; inlined: string }>()
  for (const image of images) {
    const address = image.src
    if (!/^(blob:|http)/.test(address)) continue
    const inlined = await toDataUrl(image)
    if (inlined && image.src === address) {
      image.src = inlined
      before.set(image, { address, inlined })
    }
    await new Promise((resolve) => setTimeout(resolve))
  }
  return () => {
    // A picture that got another address meanwhile keeps it.
    for (const [image, { address, inlined }] of before)
      if (image.src === inlined) image.src = address
  }
}
