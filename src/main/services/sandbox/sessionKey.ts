export const DEFAULT_SESSION_KEY = '__default__'

/** The canvas id of a key such as `canvas-12`; 0 for any other key. */
export function parseCanvasId(sessionKey: string): number {
  return Number(/^canvas-(\d+)$/.exec(sessionKey)?.[1] ?? 0)
}
