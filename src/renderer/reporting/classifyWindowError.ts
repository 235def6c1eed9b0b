/** The browser says so when a layout needs a second pass; nothing is wrong. */
const BENIGN_WINDOW_ERROR_PATTERNS = [
  /^(uncaught\s+)?resizeobserver loop completed with undelivered notifications\.?$/i,
  /^(uncaught\s+)?resizeobserver loop limit exceeded\.?$/i,
]

export const classifyWindowError = (message?: string): 'benign' | 'normal' =>
  BENIGN_WINDOW_ERROR_PATTERNS.some((pattern) => pattern.test(message?.trim() ?? ''))
    ? 'benign'
    : 'normal'
