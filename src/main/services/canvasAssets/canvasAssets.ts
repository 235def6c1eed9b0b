import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { isBelow } from '../../../files/isWithin'
import { getShell } from '../../../shell'
import { isInsideRoot } from '../system/insideRoot'

const CANVAS_ASSETS_DIRNAME = 'canvas-assets'

/** Holds a folder for each canvas, named by its id. */
export const getCanvasAssetsRoot = () => path.join(getShell().paths.userData, CANVAS_ASSETS_DIRNAME)

const isValidCanvasId = (id: unknown): id is number => Number.isInteger(id) && Number(id) > 0

/** Where a canvas's file lies; null for whatever would lie outside its folder. */
function resolveAssetTarget(root: string, id: unknown, filename: unknown): string | null {
  if (!isValidCanvasId(id) || typeof filename !== 'string' || !filename) return null
  const folder = path.resolve(root, String(id))
  const target = path.resolve(folder, filename)
  return isBelow(folder, target) && isInsideRoot(folder, target) ? target : null
}

/** Answers the file's place below the user's data, with slashes on every system. */
export function writeCanvasAsset(
  root: string,
  id: unknown,
  filename: unknown,
  data: unknown,
): string {
  const target = resolveAssetTarget(root, id, filename)
  if (!target) throw new Error(`[canvas:file:write] 非法路径: canvas_id=${id} filename=${filename}`)
  if (typeof data !== 'string') throw new TypeError('data must be base64 text')
  mkdirSync(path.dirname(target), { recursive: true })
  writeFileSync(target, Buffer.from(data, 'base64'))
  const name = String(filename).replaceAll(path.sep, '/')
  return path.posix.join(CANVAS_ASSETS_DIRNAME, String(id), name)
}

export function deleteCanvasAssets(root: string, id: unknown): void {
  if (isValidCanvasId(id)) rmSync(path.join(root, String(id)), { recursive: true, force: true })
}
