/** Something of the message that stands before its text. */
export interface Chip {
  key: string
  /** Part of what it shows; it is drawn anew when that changes. */
  status?: string
  draw(): HTMLElement
  /** Takes it out of the message. */
  remove(): void
}

export const chipsOf = (editor: HTMLElement): HTMLElement[] => [
  ...editor.querySelectorAll<HTMLElement>('.qf-chip, .skill-chip'),
]

export const chipAt = (chips: Chip[], drawn: HTMLElement): Chip | undefined =>
  chips.find(({ key }) => key === drawn.dataset.key)

/** One that says the same already stays, so that nothing flickers under the pointer. */
function reuseOrDraw({ key, status = '', draw }: Chip, old: HTMLElement[]): HTMLElement {
  const same = old.find(({ dataset }) => dataset.key === key && dataset.lastStatus === status)
  if (same) return same
  const drawn = draw()
  Object.assign(drawn.dataset, { key, lastStatus: status })
  return drawn
}

/** Puts the chips in front, in their order. */
export function arrangeChips(editor: HTMLElement, chips: Chip[]): void {
  const old = chipsOf(editor)
  const wanted = chips.map((chip) => reuseOrDraw(chip, old))
  for (const chip of old) if (!wanted.includes(chip)) chip.remove()
  // Moving a node that stands right would take the caret out of it.
  wanted.forEach((chip, index) => {
    if (editor.childNodes[index] !== chip)
      editor.insertBefore(chip, editor.childNodes[index] ?? null)
  })
}
