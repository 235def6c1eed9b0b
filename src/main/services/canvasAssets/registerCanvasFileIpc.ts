import { mkdirSync } from 'node:fs'
import { getShell } from '../../../shell'
import { validateSender } from '../ipc/senderRule'
import { deleteCanvasAssets, getCanvasAssetsRoot, writeCanvasAsset } from './canvasAssets'

interface AssetRequest {
  canvas_id?: unknown
  filename?: unknown
  data?: unknown
}

/** The canvas's own files on this machine, which pages show by `app://canvas-asset/` addresses. */
export function registerCanvasFileIpc(): void {
  const root = getCanvasAssetsRoot()
  mkdirSync(root, { recursive: true })
  const handle = (channel: string, answer: (request: AssetRequest) => unknown) =>
    getShell().channels.handle(channel, async ({ frame }, request?: AssetRequest) =>
      validateSender(frame) ? answer(request ?? {}) : { success: false, error: '非法调用来源' },
    )
  handle('canvas:file:write', ({ canvas_id, filename, data }) =>
    writeCanvasAsset(root, canvas_id, filename, data),
  )
  handle('canvas:file:delete', ({ canvas_id }) => {
    deleteCanvasAssets(root, canvas_id)
    return { success: true }
  })
}
