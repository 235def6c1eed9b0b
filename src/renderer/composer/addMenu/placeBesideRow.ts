const EDGE = 8

/** The top of a panel whose middle is that of its row, moved as far as the window demands. */
export const placeBesideRow = (rowMiddle: number, height: number, windowHeight: number): number =>
  Math.max(EDGE, Math.min(rowMiddle - height / 2, windowHeight - EDGE - height))
