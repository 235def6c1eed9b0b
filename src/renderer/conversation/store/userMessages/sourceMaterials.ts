import { inferImageMediaTypeFromUrl } from '../../../../shared/previewableMedia'
import { t } from '../../../i18n'
import type { ChatFileRef, ChatImageRef } from '../../chatTurn'

/** Notes and cards of a board stand among the materials as marks. */
const MARK_NAMES: Record<string, string | undefined> = {
  __note__: 'chat.message.noteFallback',
  __critique__: 'chat.message.cardSourceCritique',
  __question__: 'chat.message.cardSourceInsight',
}

const isWebAddress = (url: string) => /^https?:\/\//.test(url)

/** What a message to a board's expert was about, as attachments of its bubble. */
export function sourceMaterials(
  sources: string[],
  names: string[],
): { images: ChatImageRef[]; files: ChatFileRef[] } {
  const images: ChatImageRef[] = []
  const files: ChatFileRef[] = []
  sources.forEach((source, place) => {
    const markName = MARK_NAMES[source]
    if (markName) files.push({ name: names[place] || t(markName), filePath: '' })
    else if (isWebAddress(source))
      images.push({
        url: source,
        name: names[place] || t('chat.message.materialFallback'),
        mimeType: inferImageMediaTypeFromUrl(source) ?? 'image/png',
      })
  })
  return { images, files }
}

const pathOf = (url: string) =>
  isWebAddress(url) && URL.canParse(url) ? new URL(url).pathname : undefined

const sameName = (one: { name: string }, other: { name: string }) =>
  one.name.trim().toLowerCase() === other.name.trim().toLowerCase()

function isSameImage(parsed: ChatImageRef, source: ChatImageRef): boolean {
  if (parsed.url === source.url) return true
  const path = pathOf(parsed.url)
  if (path) return path === pathOf(source.url)
  const isBare = parsed.url ? parsed.url.startsWith('data:') : Boolean(parsed.attachmentId)
  return isBare && sameName(parsed, source)
}

/** For a model that sees no pictures they went along as files, which a past knows by their ids. */
export const withoutSources = (files: ChatFileRef[], { images }: { images: ChatImageRef[] }) =>
  files.filter(
    (file) => file.filePath || !file.attachmentId || !images.some((image) => sameName(file, image)),
  )

/** Each picture once; an address that lasts goes before bytes and before none. */
export function mergeImages(parsed: ChatImageRef[], sources: ChatImageRef[]): ChatImageRef[] {
  const merged = [...parsed]
  for (const source of sources) {
    const known = merged.find((image) => isSameImage(image, source))
    if (!known) merged.push(source)
    else if (!known.url || known.url.startsWith('data:')) known.url = source.url
  }
  return merged
}
