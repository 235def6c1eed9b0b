const isText = ({ isContentEditable, tagName }: HTMLElement) =>
  isContentEditable || tagName === 'TEXTAREA'

/** Enter that is held down presses once; a question that comes up under it waits for an answer. */
export function ignoreHeldEnter(): void {
  const ignore = (event: KeyboardEvent) => {
    if (!event.repeat || event.key !== 'Enter' || isText(event.target as HTMLElement)) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  window.addEventListener('keydown', ignore, { capture: true })
}
