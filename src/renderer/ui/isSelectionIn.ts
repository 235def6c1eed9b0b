/** A press on what takes no caret, such as a chip, brings a field the focus, and leaves the caret elsewhere. */
export const isSelectionIn = (field: Element): boolean =>
  field.contains(getSelection()?.anchorNode ?? null)
