import { escapeHtml } from '../text/html'

const TAG = 'debug-session-tag'

async function copy(sessionId: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(sessionId)
    window.showToast?.('Session ID 已复制', 'success')
  } catch {
    window.showToast?.('复制失败', 'error')
  }
}

/** Shows which agent session a view belongs to, while the host runs in debug mode. */
export async function updateDebugSessionTag(
  container: HTMLElement | null,
  sessionId?: string,
): Promise<void> {
  if (!container || !window.api?.getDebugMode) return
  const isDebug = await window.api.getDebugMode().catch(() => undefined)
  if (isDebug === undefined) return
  const existing = container.querySelector<HTMLElement>(`.${TAG}`)
  if (!isDebug || !sessionId) return existing?.remove()

  const tag = existing ?? document.createElement('button')
  tag.title = `Session: ${sessionId}（点击复制）`
  tag.onclick = () => void copy(sessionId)
  if (existing) {
    existing.querySelector(`.${TAG}__text`)!.textContent = sessionId
    return
  }
  tag.className = `${TAG} ui-button ui-button--small ui-button--quiet`
  tag.innerHTML = `<span class="material-symbols-rounded">bug_report</span><span class="${TAG}__text">${escapeHtml(sessionId)}</span>`
  container.prepend(tag)
}
