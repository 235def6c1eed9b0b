import { wait } from '../../../shared/wait'

const LONGEST_EDGE = 1024
const QUALITY = 0.8
const LOAD_LIMIT_MS = 4_000

interface Size {
  width: number
  height: number
}

/** How much of its size a picture needs in the place that it fills. */
const scaleTo = (place: Size, { width, height }: Size) =>
  Math.min(
    1,
    Math.max(place.width / width, place.height / height),
    LONGEST_EDGE / Math.max(width, height),
  )

function draw(picture: CanvasImageSource, size: Size, place: Size): string {
  const scale = scaleTo(place, size)
  const surface = document.createElement('canvas')
  surface.width = Math.max(1, Math.round(size.width * scale))
  surface.height = Math.max(1, Math.round(size.height * scale))
  surface.getContext('2d')!.drawImage(picture, 0, 0, surface.width, surface.height)
  // Unlike JPEG, it keeps what is transparent.
  return surface.toDataURL('image/webp', QUALITY)
}

/** As an image, since only those are kept from being drawn without end. */
async function loadDrawing(address: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.crossOrigin = 'anonymous'
  image.src = address
  await image.decode()
  return image
}

/** Decoded and made smaller beside the page, which would stand still for a photograph. */
async function loadSmall(address: string, width: number): Promise<ImageBitmap | HTMLImageElement> {
  const reply = await fetch(address, { signal: AbortSignal.timeout(LOAD_LIMIT_MS) })
  const file = await reply.blob()
  if (file.type.startsWith('image/svg')) return loadDrawing(address)
  return createImageBitmap(file, width ? { resizeWidth: width, resizeQuality: 'high' } : {})
}

/** Undefined for a picture that can't be had. */
async function toDataUrl(image: HTMLImageElement, place: Size): Promise<string | undefined> {
  const size = { width: image.naturalWidth, height: image.naturalHeight }
  try {
    // What comes from elsewhere may be shown, and not read back.
    if (new URL(image.src).origin === location.origin) return draw(image, size, place)
    const small = await loadSmall(image.src, Math.ceil(size.width * scaleTo(place, size)) || 0)
    return draw(small, small, place)
  } catch {
    return undefined
  }
}

/** A card as it stands, whatever becomes of it, with a way to put its pictures into the copy. */
export function cloneCard(card: HTMLElement, scale: number) {
  const copy = card.cloneNode(true) as HTMLElement
  for (const field of copy.querySelectorAll<HTMLInputElement>('input, textarea'))
    field.defaultValue = field.value
  // What is selected is so only for the moment.
  for (const grip of copy.querySelectorAll('[data-corner], .vue-flow__handle')) grip.remove()
  for (const card of copy.querySelectorAll('.is-selected')) card.classList.remove('is-selected')
  // Words, where their font is missing.
  for (const icon of copy.querySelectorAll('.material-symbols-rounded')) icon.remove()
  const copies = copy.querySelectorAll('img')
  const pictures = [...card.querySelectorAll('img')].map((image, index) => {
    const { width, height } = image.getBoundingClientRect()
    const place = { width: width * scale, height: height * scale }
    return { image, copy: copies[index]!, place }
  })

  /** None can be fetched from within a picture. */
  async function embedPictures(): Promise<void> {
    for (const { image, copy, place } of pictures) {
      if (!image.src || image.src.startsWith('data:')) continue
      const embedded = await toDataUrl(image, place)
      if (embedded) Object.assign(copy, { loading: 'eager', src: embedded })
      else copy.style.visibility = 'hidden'
      await wait()
    }
  }

  return { copy, embedPictures }
}
