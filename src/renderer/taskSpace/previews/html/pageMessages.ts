import { panel } from '../panel'
import type { PreviewState } from '../types'
import { resolveSandboxAssetPath } from './resolveSandboxAssetPath'

interface NavContext {
  state: PreviewState
  basePath: string
}

const iframeNavContexts = new WeakMap<object, NavContext>()
let iframeNavListenerInstalled = false

interface PageMessage {
  type?: unknown
  path?: unknown
  url?: unknown
}

function answer({ data, source }: MessageEvent<PageMessage | null>): void {
  const context = source && iframeNavContexts.get(source)
  if (!context?.state.root.isConnected || typeof data !== 'object') return
  const { type, path, url } = data ?? {}
  if (type === 'task-space:navigate' && typeof path === 'string') {
    const folder = context.basePath.split('/').slice(0, -1).join('/')
    const target = resolveSandboxAssetPath(folder, path)
    if (target) void panel().openFileItem(context.state, target)
  }
  // A page may open the browser only while its user clicks.
  const isAsked = navigator.userActivation.isActive
  if (type === 'task-space:open-external' && isAsked && /^https?:\/\//i.test(String(url)))
    window.open(String(url), '_blank')
}

/** Lets the page in a frame ask for another file, or for a web address, by messages. */
export function registerIframeNavContext(
  iframe: HTMLIFrameElement,
  state: PreviewState,
  basePath: string,
): void {
  if (!iframe.contentWindow) return
  iframeNavContexts.set(iframe.contentWindow, { state, basePath })
  if (iframeNavListenerInstalled) return
  iframeNavListenerInstalled = true
  window.addEventListener('message', answer)
}
