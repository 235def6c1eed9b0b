const TOAST_DEDUPE_WINDOW_MS = 1500
const SHOWN_MS = 3000
const FADE_MS = 300
const MAX_REMEMBERED = 50

/** When each toast was last shown, by type and message. */
const recent = new Map<string, number>()

function isRepeated(key: string): boolean {
  const now = Date.now()
  const last = recent.get(key)
  if (last !== undefined && now - last < TOAST_DEDUPE_WINDOW_MS) return true
  recent.set(key, now)
  if (recent.size > MAX_REMEMBERED)
    for (const [old, time] of recent) if (now - time > TOAST_DEDUPE_WINDOW_MS) recent.delete(old)
  return false
}

function fadeOut(toast: HTMLElement): void {
  Object.assign(toast.style, { opacity: '0', transform: 'translateY(-8px)' })
  setTimeout(() => toast.remove(), FADE_MS)
}

const ICONS: Record<string, string | undefined> = {
  success: 'check_circle',
  warning: 'warning',
  error: 'error',
}

function part(className: string, text = ''): HTMLElement {
  const element = document.createElement('span')
  element.className = className
  element.textContent = text
  return element
}

function append(container: HTMLElement, type: string, message: string): HTMLElement {
  const toast = document.createElement('div')
  toast.className = `toast toast--${type}`
  toast.setAttribute('role', type === 'error' ? 'alert' : 'status')
  const mark =
    type === 'loading'
      ? part('ui-spinner')
      : part('toast__icon material-symbols-rounded', ICONS[type] ?? 'info')
  mark.setAttribute('aria-hidden', 'true')
  toast.append(mark, part('toast__text', message))
  container.append(toast)
  return toast
}

const container = () => document.getElementById('toast-container')

export function showToast(message: string, type = 'info', shownMs = SHOWN_MS): void {
  const place = container()
  if (!place || isRepeated(`${type}::${message}`)) return
  const toast = append(place, type, message)
  setTimeout(() => fadeOut(toast), shownMs)
}

/** Stays until the returned function is called. */
export function showToastLoading(message: string): () => void {
  const place = container()
  if (!place) return () => {}
  const toast = append(place, 'loading', message)
  let isOpen = true
  return () => {
    if (isOpen) fadeOut(toast)
    isOpen = false
  }
}
