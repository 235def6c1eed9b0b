interface EditorRoute {
  path: string
  canvasId: string
  updatedAt: number
}

let remembered: EditorRoute | null = null
/** Granted when the kept editor is hidden; good for one return to it. */
let isPermitPending = false
let accessToken = 0

export const getRememberedCanvasEditorRoute = () => remembered

export function rememberCanvasEditorRoute(path: string, canvasId: string): void {
  if (path && canvasId) remembered = { path, canvasId, updatedAt: Date.now() }
}

export function clearRememberedCanvasEditorRoute(): void {
  remembered = null
}

export function grantCanvasEditorCachePermit(): void {
  isPermitPending = true
}

export function clearCanvasEditorCachePermit(): void {
  isPermitPending = false
}

export function consumeCanvasEditorCachePermit(): boolean {
  const isPermitted = isPermitPending
  isPermitPending = false
  return isPermitted
}

/** Part of the editor's identity: whoever advances it gets a fresh editor instead of the kept one. */
export const getCanvasEditorAccessToken = () => accessToken

export function bumpCanvasEditorAccessToken(): void {
  accessToken++
}
