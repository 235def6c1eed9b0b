import { useUserStore } from '../../account/useUserStore'
import { blobToDataUrl } from '../../backend/dataUrls'
import { uploadToStorage } from '../../backend/uploadToStorage'
import { t } from '../../i18n'

export interface UploadedAsset {
  success: boolean
  /** Signed. */
  url?: string
  vamboPath?: string
  fileName?: string
  fileType?: string
  fileSize?: number
  error?: string
}

/** Uploads are named after the canvas that was opened last; 0 before the first. */
let assetCanvasId = 0
export const setCanvasAssetCanvasId = (canvasId: number): void => void (assetCanvasId = canvasId)

const blobToBase64 = async (blob: Blob): Promise<string> => {
  const dataUrl = await blobToDataUrl(blob)
  return dataUrl.slice(dataUrl.indexOf(',') + 1)
}

export const extensionOf = (name = '') => name.split('.').at(-1) || 'png'

const canvasUploadName = (canvasId: number, name?: string) =>
  `canvas-${canvasId}-${Date.now()}.${extensionOf(name)}`

/** Puts a picture into the storage under a name that tells where it comes from; answers its signed address. Rejects with a `CanvasRequestError`. */
export async function uploadCanvasFile(file: Blob, name: string): Promise<string> {
  const { token: authToken } = useUserStore()
  if (!authToken) throw new Error(t('canvas.errors.notLoggedIn'))
  const base64 = await blobToBase64(file)
  return uploadToStorage({ name, base64, authToken }, t('canvas.errors.vamboUploadFailed'))
}

/** Puts a file of a canvas into the storage. Never rejects. */
export async function uploadDirectToVambo(file: Blob & { name?: string }): Promise<UploadedAsset> {
  try {
    const { token: authToken } = useUserStore()
    if (!authToken) return { success: false, error: '未登录，无法上传' }
    const name = canvasUploadName(assetCanvasId, file.name)
    const base64 = await blobToBase64(file)
    const url = await uploadToStorage({ name, base64, authToken }, 'VAMBO 上传失败')
    const { name: fileName, type: fileType, size: fileSize } = file
    return { success: true, url, vamboPath: url, fileName, fileType, fileSize }
  } catch (error) {
    return { success: false, error: (error as Error).message || '上传失败' }
  }
}
