import { t } from '../../i18n'

// Stored so, whatever the language of the interface.
export const SOURCE_LABEL_POCKET = 'dido'
export const SOURCE_LABEL_LOCAL = '本地上传'

const TEXTS: Record<string, string> = {
  [SOURCE_LABEL_POCKET]: 'canvas.material.sourcePocket',
  [SOURCE_LABEL_LOCAL]: 'canvas.material.sourceLocal',
}

/** Where a picture came from, as its card says it. */
export const imageSourceLabel = (label: string): string =>
  Object.hasOwn(TEXTS, label) ? t(TEXTS[label]!) : label
