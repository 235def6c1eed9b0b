import { wait } from '../../../shared/wait'

const LONGEST_EDGE = 1024
const QUALITY = 0.8
const LOAD_LIMIT_MS = 4_000

interface Size {
  width: number
  height: number
}

/** Large enough for the place that it fills; nothing for a picture that may not be read back. */
function draw(image: HTMLImageElement, place: Size): string | undefined {
  const { naturalWidth: width, naturalHeight: height } = image
  const filling = Math.max(place.width / width, place.height / height)
  const scale = Math.min(1, filling, LONGEST_EDGE / Math.max(width, height))
  const surface = document.createElement('canvas')
  surface.width = Math.max(1, Math.round(width * scale))
  surface.height = Math.max(1, Math.round(height * scale))
  try {
    surface.getContext('2d')!.drawImage(image, 0, 0, surface.width, surface.height)
    // Unlike JPEG, it keeps what is transparent.
    return surface.toDataURL('image/webp', QUALITY)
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

async function toDataUrl(image: HTMLImageElement, place: Size): Promise<string | undefined> {
  const drawn = image.naturalWidth > 0 ? draw(image, place) : undefined
  if (drawn) return drawn
  const readable = await loadReadable(image.src)
  return readable?.naturalWidth ? draw(readable, place) : undefined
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
