/** Stands in the text of the error, since codes don't always travel. */
export const LOCAL_TURN_STALLED_MARKER = 'LOCAL_TURN_STALLED'

export const isLocalTurnStalledText = (text?: string): boolean =>
  Boolean(text) && String(text).toUpperCase().includes(LOCAL_TURN_STALLED_MARKER)
