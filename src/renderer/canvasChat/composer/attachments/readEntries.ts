import type { ClipboardFileEntry } from '../../../../shared/hostServices'
import { dataUrlToFile } from '../../../backend/dataUrls'
import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'

/** Files that were copied in the system's file manager. Those that can't be read are named to the user. */
export const readEntries = (entries: ClipboardFileEntry[]): File[] =>
  entries.flatMap(({ name, mediaType, dataUrl }) => {
    if (dataUrl) return dataUrlToFile(dataUrl, name, mediaType)
    showToast(t('chat.input.attachmentUnreadable', { name }), 'warning')
    return []
  })
