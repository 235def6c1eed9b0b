import { APP_NAME } from '../../shared/constants'
import { getShell } from '../../shell'
import type { MenuItem } from '../../shell'
import type { HostLocale } from '../../shared/hostServices'
import { tMain } from '../services/config/hostTexts'
import { openLogsFolder } from '../services/logArchive/openLogsFolder'

const separator: MenuItem = { type: 'separator' }

/** Label key and standard action; a shortcut only where the system has none of its own. */
type Entry = [key: string, role: string, accelerator?: string] | 'separator'

const MENUS: Record<string, Entry[]> = {
  'menu.edit.label': [
    ['menu.edit.undo', 'undo'],
    ['menu.edit.redo', 'redo'],
    'separator',
    ['menu.edit.cut', 'cut'],
    ['menu.edit.copy', 'copy'],
    ['menu.edit.paste', 'paste'],
    ['menu.edit.selectAll', 'selectAll'],
  ],
  'menu.view.label': [
    ['menu.view.reload', 'reload', 'Command+R'],
    ['menu.view.forceReload', 'forceReload', 'Command+Shift+R'],
    ['menu.view.devTools', 'toggleDevTools', 'Command+Option+I'],
    'separator',
    ['menu.view.resetZoom', 'resetZoom'],
    ['menu.view.zoomIn', 'zoomIn'],
    ['menu.view.zoomOut', 'zoomOut'],
    'separator',
    ['menu.view.fullscreen', 'togglefullscreen'],
  ],
  'menu.window.label': [
    ['menu.window.minimize', 'minimize'],
    ['menu.window.zoom', 'zoom'],
    'separator',
    ['menu.window.front', 'front'],
    ['menu.window.close', 'close'],
  ],
}

const APP_MENU: Entry[] = [
  ['menu.app.about', 'about'],
  'separator',
  ['menu.app.services', 'services'],
  'separator',
  ['menu.app.hide', 'hide'],
  ['menu.app.hideOthers', 'hideOthers'],
  ['menu.app.unhide', 'unhide'],
  'separator',
  ['menu.app.quit', 'quit'],
]

function menuTemplate(locale: HostLocale, allowDevTools: boolean): MenuItem[] {
  const label = (key: string) => tMain(locale, key, { app: APP_NAME })
  const toItem = (entry: Entry): MenuItem => {
    if (entry === 'separator') return separator
    const [key, role, accelerator] = entry
    return { label: label(key), role, ...(accelerator && { accelerator }) }
  }
  const isAllowed = (entry: Entry) => allowDevTools || entry[1] !== 'toggleDevTools'
  const menus = Object.entries(MENUS).map(([key, entries]) => ({
    label: label(key),
    submenu: entries.filter(isAllowed).map(toItem),
  }))
  const openLogs = { label: label('menu.help.openLogs'), click: () => void openLogsFolder() }
  return [
    { label: APP_NAME, submenu: APP_MENU.map(toItem) },
    ...menus,
    { label: label('menu.help.label'), submenu: [openLogs] },
  ]
}

/** Only macOS has an application menu; elsewhere the window has no menu bar. */
export function buildAppMenu(locale: HostLocale, allowDevTools: boolean): void {
  getShell().setMenu(
    process.platform === 'darwin' ? menuTemplate(locale, allowDevTools) : undefined,
  )
}
