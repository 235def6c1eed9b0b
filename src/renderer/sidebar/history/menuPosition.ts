/** Where a menu opens: at the pointer, or at the button that was pressed with a key. */
export function menuPosition(event: MouseEvent): { x: number; y: number } {
  if (event.detail > 0 || event.type === 'contextmenu')
    return { x: event.clientX, y: event.clientY }
  const { left, bottom } = (event.target as Element).getBoundingClientRect()
  return { x: left, y: bottom }
}
