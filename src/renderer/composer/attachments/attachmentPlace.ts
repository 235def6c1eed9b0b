import type { ComposerAttachment } from '../../handOver/types'

const WEB_ADDRESS = /^https?:\/\//i

/** The page can show what lies there. */
export const isLoadable = (address = ''): boolean =>
  /^(https?|data|blob|app|sandbox-file):/i.test(address)

/** Only a task on this machine can send a file that is known by its path alone. */
export const isHostPathOnlyAttachment = ({ dataUrl, filePath }: ComposerAttachment): boolean =>
  !dataUrl && Boolean(filePath) && !WEB_ADDRESS.test(filePath!)

/** Where the page can load an attachment's picture from; empty when nowhere. */
export const pickAttachmentPreviewSrc = ({ filePath, dataUrl }: ComposerAttachment): string =>
  [filePath, dataUrl].find(isLoadable) ?? ''
