/**
 * For elements that come out of a file: their clicks end here, so that none of them can pose as a
 * button of the program, and nothing is drawn beyond their place.
 */
export function sealContent(element: HTMLElement): void {
  element.classList.add('task-space__file-content')
  for (const type of ['click', 'contextmenu', 'auxclick'])
    element.addEventListener(type, (event) => event.stopPropagation())
}
