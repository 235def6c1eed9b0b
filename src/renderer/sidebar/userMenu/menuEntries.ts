export interface MenuEntry {
  action: string
  id?: string
  icon: string
  /** Of the catalogue; names of languages stand in their own language instead. */
  label?: string
  text?: string
  locale?: string
}

/** The groups are parted by a line. */
export const MENU_GROUPS: MenuEntry[][] = [
  [
    { action: 'settings', icon: 'settings', label: 'common.menu.settings' },
    {
      action: 'clearSandbox',
      id: 'user-menu-clear-sandbox',
      icon: 'cleaning_services',
      label: 'common.menu.clearSandbox',
    },
    {
      action: 'update',
      id: 'user-menu-update',
      icon: 'system_update',
      label: 'common.menu.checkUpdate',
    },
    // Elsewhere the logs lie beside the program's data.
    ...(navigator.platform.startsWith('Mac')
      ? [{ action: 'openLogs', icon: 'folder_open', label: 'common.menu.openLogs' }]
      : []),
  ],
  [
    {
      action: 'lang-zh-CN',
      id: 'user-menu-lang-zh',
      icon: 'translate',
      text: '简体中文',
      locale: 'zh-CN',
    },
    {
      action: 'lang-en-US',
      id: 'user-menu-lang-en',
      icon: 'translate',
      text: 'English',
      locale: 'en-US',
    },
  ],
  [{ action: 'logout', id: 'user-menu-logout', icon: 'logout', label: 'common.menu.logout' }],
]
