/** A long text stands in pieces, between which the browser would put breaks that the file doesn't have. */
export function copyAsWritten(view: HTMLElement): void {
  view.addEventListener('copy', (event) => {
    const selection = getSelection()
    if (!selection || selection.isCollapsed || !event.clipboardData) return
    const copied = selection.getRangeAt(0).cloneContents()
    for (const numbers of copied.querySelectorAll('[aria-hidden]')) numbers.remove()
    event.clipboardData.setData('text/plain', copied.textContent ?? '')
    event.preventDefault()
  })
}
