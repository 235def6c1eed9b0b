import type { CanvasMaterial } from '../../canvasData/chat/types'
import { t } from '../../i18n'

/** What a turn was about, as two lists of the same length. */
export interface SourceReferences {
  /** Addresses of pictures, or marks that stand for what is none. */
  images: string[]
  names: string[]
}

function referenceOf({ type, cardSource, imageUrl }: CanvasMaterial): string {
  if (type === 'note') return '__note__'
  if (type === 'ai_card' && cardSource) return `__${cardSource}__`
  return imageUrl
}

export function buildSourceReferenceBundle(materials: CanvasMaterial[]): SourceReferences {
  const named = materials
    .map((material) => ({
      image: referenceOf(material),
      name: material.title || t('canvas.material.fallbackMaterial'),
    }))
    .filter(({ image }) => image)
  return { images: named.map(({ image }) => image), names: named.map(({ name }) => name) }
}
