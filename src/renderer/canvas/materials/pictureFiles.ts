import { t } from '../../i18n'
import { showToast } from '../../ui'

const MAX_FILE_SIZE = 10 * 1024 * 1024
const PICTURE_TYPES = ['image/jpeg', 'image/jpg', 'image/png', 'image/bmp']

/** What the file picker offers. */
export const PICTURE_ACCEPT = '.jpg,.jpeg,.png,.bmp'

/** Those of the files that a board takes. Its user learns why others stay away, unless `isPartOfMore`. */
export function choosePictures(files: File[], tooLargeText: string, isPartOfMore = false): File[] {
  const pictures = files.filter(({ type }) => PICTURE_TYPES.includes(type))
  const valid = pictures.filter(({ size }) => size <= MAX_FILE_SIZE)
  for (const { name } of pictures.filter((file) => !valid.includes(file)))
    showToast(t(tooLargeText, { name }), 'warning')
  if (!valid.length && pictures.length < files.length && !isPartOfMore)
    showToast(t('canvas.material.imageFormatUnsupported'), 'warning')
  return valid
}
