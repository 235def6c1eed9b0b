// What the panel uses of the previews. It calls `connectPreviews` once, before it shows a file.

export { connectPreviews } from './panel'
export { previewFile } from './previewFile'
export type { ListedFile, PreviewPanel, PreviewState, TaskFileResult, TaskFileType } from './types'

export { renderPreviewHeader } from './frame/header'
export { previewPrimaryAction } from './frame/primaryAction'
export { renderPreviewEmpty, renderPreviewError, renderPreviewLoading } from './frame/states'
export { revealInFolder } from './frame/revealInFolder'
export { togglePreviewWrap } from './frame/togglePreviewWrap'
