/**
 * The page's one way to toasts and questions. They are drawn by the classic scripts, which the page
 * shares with them, so that a message never shows twice.
 */
export type ToastType = 'info' | 'success' | 'warning' | 'error'

export function showToast(message: string, type: ToastType = 'info', shownMs?: number): void {
  window.showToast?.(message, type, shownMs)
}

/** Stays until the returned function is called. */
export const showToastLoading = (message: string): (() => void) =>
  window.showToastLoading?.(message) ?? (() => {})

export interface ConfirmDialogOptions {
  title?: string
  message: string
  confirmText?: string
  cancelText?: string
  tone?: 'default' | 'danger'
  icon?: string
  defaultFocus?: 'confirm' | 'cancel'
}

/** True only if the user agreed. */
export const showConfirmDialog = async (options: ConfirmDialogOptions): Promise<boolean> =>
  (await window.showConfirmDialog?.(options)) ?? false
