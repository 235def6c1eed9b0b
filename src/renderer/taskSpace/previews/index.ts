// What the panel uses of the previews. It calls `connectPreviews` once, before it shows a file.

export { connectPreviews } from './panel'
export { previewFile } from './previewFile'
export type { PreviewState, TaskFileResult } from './types'

export { previewPrimaryAction } from './frame/primaryAction'
export { renderPreviewEmpty } from './frame/states'
export { revealInFolder } from './frame/revealInFolder'
export { togglePreviewWrap } from './frame/togglePreviewWrap'
