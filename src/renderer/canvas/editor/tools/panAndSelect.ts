import type { EditorTool } from '../types'

const LEFT = 0
const MIDDLE = 1
const RIGHT = 2

/** What a drag on the empty board does: the hand moves the view, every other tool draws a selection box. */
export const panAndSelect = (tool: EditorTool) =>
  tool === 'hand'
    ? { panOnDrag: [LEFT, MIDDLE, RIGHT], selectionKeyCode: null }
    : { panOnDrag: [MIDDLE, RIGHT], selectionKeyCode: true as const }
