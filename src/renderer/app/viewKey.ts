import type { RouteLocationNormalizedLoaded } from 'vue-router'
import { getCanvasEditorAccessToken } from '../canvas/editorMemory'

/** A page lives as long as its key: a change of query alone keeps it. */
export function resolveViewKey({ name, path, params }: RouteLocationNormalizedLoaded): string {
  if (name !== 'canvas-editor') return path
  return `canvas-editor-${String(params.id ?? '')}-${getCanvasEditorAccessToken()}`
}
