interface EditorRoute {
  path: string
  canvasId: string
  updatedAt: number
}

let remembered: EditorRoute | null = null
/** The canvas whose editor was opened last, which is the one that is kept. */
let keptCanvasId = ''
/** Granted when the kept editor is hidden; good for one return to it. */
let isPermitPending = false
let accessToken = 0
/** The open editor's canvas has got cards that it doesn't show. */
let isOutdated = false

export const getRememberedCanvasEditorRoute = () => remembered

export function rememberCanvasEditorRoute(path: string, canvasId: string): void {
  if (!path || !canvasId) return
  remembered = { path, canvasId, updatedAt: Date.now() }
  keptCanvasId = canvasId
  isOutdated = false
}

export function clearRememberedCanvasEditorRoute(): void {
  remembered = null
}

export function grantCanvasEditorCachePermit(): void {
  isPermitPending = true
  if (isOutdated) bumpCanvasEditorAccessToken()
  isOutdated = false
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

/** Cards were added to a canvas from elsewhere: whoever comes back to its editor gets a fresh one. */
export function outdateCanvasEditor(canvasId: number): void {
  if (keptCanvasId !== String(canvasId)) return
  if (isPermitPending) bumpCanvasEditorAccessToken()
  else isOutdated = true
}

/** The canvas was deleted: nothing leads back to what its editor shows. */
export function forgetCanvasEditor(canvasId: number): void {
  if (keptCanvasId !== String(canvasId)) return
  clearRememberedCanvasEditorRoute()
  bumpCanvasEditorAccessToken()
}
