import type { PanelState } from '../types'
import { isFullscreen } from './fullscreen'

/** As `frame.css` has it: in a narrow window all but the panel and the page's toolbar is dimmed. */
export const dimsPage = () => window.matchMedia('(max-width: 1374px)').matches

/** The dimming belongs to the elements that it covers, so a click on it is one on them themselves. */
export function closeWhenDimmed(state: PanelState, close: () => void): void {
  const covered = [state.root.previousElementSibling, document.querySelector('.sidebar')]
  const mark = (isBeside: boolean) => {
    for (const element of covered) element?.toggleAttribute('data-beside-task-space', isBeside)
  }
  mark(true)
  const onClick = ({ target }: MouseEvent) => {
    if (dimsPage() && !isFullscreen(state) && covered.includes(target as Element)) close()
  }
  document.addEventListener('click', onClick)
  state.cleanups.push(() => {
    document.removeEventListener('click', onClick)
    mark(false)
  })
}
