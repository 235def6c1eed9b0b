import { pathOfAddress } from '../../../../shared/artifactPaths'
import { uploadCanvasFile } from '../../../canvasData/assets/uploadAsset'
import type { CanvasPlan } from '../plan/canvasPlan'
import { isWorkspaceImagePath } from '../../../markdown/images/imageAddress'
import { toStoredForm } from './storedForm'

/** Whether an address names a file that only the conversation's agent sees. */
export function needsVamboUpload(address: string): boolean {
  const url = address.trim()
  return /^(?:file:\/\/|[a-z]:[\\/]|\/(?!\/))/i.test(url) || isWorkspaceImagePath(url)
}

/** Answers the signed address. Rejects when the file can't be read or stored. */
export async function uploadSandboxImageToVambo(
  address: string,
  sessionKey: string,
): Promise<string> {
  const path = pathOfAddress(address)
  const { base64 } = await window.api.sandbox.readFileBinary(path, sessionKey)
  if (!base64) throw new Error('沙箱图片读取为空')
  const { file, extension } = await toStoredForm(base64, path)
  const random = Math.random().toString(36).slice(2, 8)
  return uploadCanvasFile(file, `canvas-ai-${Date.now()}-${random}.${extension}`)
}

/** Puts pictures of the agent's workspace where a board can show them. One that fails keeps its path. */
export async function resolveSandboxImageUrls(
  plan: CanvasPlan,
  sessionKey: string,
  upload = uploadSandboxImageToVambo,
): Promise<void> {
  const images = plan.modules.flatMap((module) => module.images)
  const paths = new Set(images.map(({ url }) => url).filter(needsVamboUpload))
  const stored = new Map<string, string>()
  async function store(path: string): Promise<void> {
    try {
      stored.set(path, await upload(path, sessionKey))
    } catch (error) {
      console.warn('[canvas] 图片上传失败', path, (error as Error).message)
    }
  }
  await Promise.all([...paths].map(store))
  for (const image of images) image.url = stored.get(image.url) ?? image.url
}
