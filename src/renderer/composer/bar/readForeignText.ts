/** Text that a program wrote into the editing area behind the editor's back; the chips' own doesn't count. */
export function readForeignText({ isTrusted, currentTarget }: Event): string {
  if (isTrusted) return ''
  const copy = (currentTarget as Element).cloneNode(true) as Element
  for (const chip of copy.querySelectorAll('[data-composer-chip]')) chip.remove()
  return copy.textContent
}
