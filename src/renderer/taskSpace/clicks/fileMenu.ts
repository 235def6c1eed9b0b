/*
 * Shows a context menu on the rows of the file lists, with entries to download a file or add it to
 * the chat. A right click finds the row's path, closes the menu that may still be open and builds
 * a new one in the document's body. Opening gives back a function to close it, which the next
 * opening and the panel's cleanup both call.
 */
import { element, symbol } from '../../ui/element'
import { moveInMenu } from '../../ui/menu/moveInMenu'
import { downloadSandboxFile } from '../files/downloadSandboxFile'
import { navIcon } from '../frame/icons'
import type { PanelState } from '../types'
import { handleCtxAddToChat } from './addToChat'
import './fileMenu.css'

/**
 * Pixels kept free between the menu and the right and bottom edges of the window.
 */
const EDGE = 8

const entry = (icon: Element, text: string, act: () => void) => {
  const button = element(
    'button',
    'task-space__context-menu-item',
    { type: 'button', role: 'menuitem' },
    icon,
    text,
  )
  button.addEventListener('click', act)
  return button
}

/** Opens a menu at a point of the window. Answers how to close it. */
function openMenu(entries: HTMLElement[], { clientX, clientY }: MouseEvent): () => void {
  const menu = element('div', 'task-space__context-menu', { role: 'menu' }, ...entries)
  // One abort takes off all listeners on document and window. Those on the menu itself go with it.
  const end = new AbortController()
  const before = document.activeElement as HTMLElement | null
  const close = () => {
    // Must come before the removal, which would itself take the focus out of the menu. If the user
    // has already focused something else, the focus stays there.
    if (menu.contains(document.activeElement)) before?.focus()
    menu.remove()
    end.abort()
  }
  document.body.append(menu)
  // The size can be measured only once the menu is in the document. In a window 1000 wide, a menu
  // of 180 opened at 950 moves to 1000 - 180 - 8 = 812.
  const { width, height } = menu.getBoundingClientRect()
  menu.style.left = `${Math.min(clientX, window.innerWidth - width - EDGE)}px`
  menu.style.top = `${Math.min(clientY, window.innerHeight - height - EDGE)}px`
  entries[0]!.focus()
  menu.addEventListener('keydown', moveInMenu)
  // The entry's own listener runs first, then the click bubbles up to here and closes the menu.
  menu.addEventListener('click', close)
  // A press inside the menu must not close it, or the entry would be gone before its click.
  const closeFromOutside = ({ target }: Event) => void (menu.contains(target as Node) || close())
  const options = { capture: true, signal: end.signal }
  for (const type of ['pointerdown', 'wheel'])
    document.addEventListener(type, closeFromOutside, options)
  window.addEventListener('blur', close, { signal: end.signal })
  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' && event.key !== 'Tab') return
    event.preventDefault()
    // Caught on the way down, the key gets no further, so Escape closes the menu without also
    // making the panel step back.
    event.stopPropagation()
    close()
  }
  document.addEventListener('keydown', closeOnEscape, options)
  return close
}

/** The menu of a file in one of the lists. */
export function bindFileMenu(state: PanelState): void {
  // Does nothing at first, so it can be called before any menu was opened. Closing twice does no
  // harm either.
  let closeFileContextMenu = () => {}
  state.root.addEventListener('contextmenu', (event) => {
    const row = (event.target as Element).closest<HTMLElement>('.task-space__item')
    const path = row?.dataset.path
    if (!path) return
    event.preventDefault()
    event.stopPropagation()
    closeFileContextMenu()
    const download = () => void downloadSandboxFile(path, state.taskId)
    const addToChat = () => void handleCtxAddToChat(state, path)
    closeFileContextMenu = openMenu(
      [
        entry(navIcon('download', 'download'), '下载文件', download),
        entry(symbol('chat_add_on'), '添加到对话', addToChat),
      ],
      event,
    )
  })
  state.cleanups.push(() => closeFileContextMenu())
}
