/** One tag of an attachment list. */
export interface ChatAttachmentItem {
  id: string
  name: string
  /** May be shown small, and larger under the pointer. */
  isImage: boolean
  previewUrl?: string
  /** In place of the icon that the name asks for. */
  iconKey?: 'generic-file'
  filePath?: string
  uploadStatus?: 'uploading' | 'done' | 'error'
  uploadError?: string
}
