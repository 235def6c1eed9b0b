import type { AppState, RouterShim } from './compat/shellShims'
import type { SignOutOptions } from './compat/signOut'

/** Window globals through which the page application and the classic scripts meet. */
declare global {
  interface Window {
    AppState?: AppState
    Router?: RouterShim
    Sidebar?: { triggerAdminPortal(): void; updateAdminEntryVisibility(): void }

    /** What to show in the place of a drawing, given in Base64. */
    __qfCheckDrawing?: (drawing: string) => Promise<string | undefined>
    __qfSyncAuthDataNow?: () => Promise<void>
    __qfUserMenuOnUpdate?: () => void
    __qfUserMenuOnLogout?: (options?: SignOutOptions) => Promise<void>

    __qfShowUserMenu?: (left: number, bottom: number) => void
    __qfHideUserMenu?: () => void
    __qfIsUserMenuVisible?: () => boolean
    __qfToggleUserMenu?: (anchor: Element) => void

    __qfSetLoginDialogVisible?: (visible: boolean) => void
    __qfGetLoginDialogVisible?: () => boolean
    /** Holds the last wish also while no dialog is mounted. */
    __qfLoginDialogVisible?: boolean
  }
}
