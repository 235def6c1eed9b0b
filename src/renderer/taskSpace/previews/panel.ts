import type { PreviewPanel, PreviewState } from './types'

let connected: PreviewPanel | undefined

/** Called once by the panel, before it shows a file. */
export const connectPreviews = (panel: PreviewPanel): void => void (connected = panel)

export function panel(): PreviewPanel {
  if (!connected) throw new Error('Previews were used before `connectPreviews`')
  return connected
}

/** The pane belongs to the file that was opened last. */
export const isStale = (state: PreviewState, path: string): boolean =>
  !state.root.isConnected || state.previewingPath !== path
