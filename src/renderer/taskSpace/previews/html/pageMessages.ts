import { wait } from '../../../../shared/wait'
import { panel } from '../panel'
import type { PreviewState } from '../types'
import { resolveSandboxAssetPath } from './resolveSandboxAssetPath'

/** For so long the browser lets a click open windows. */
const CLICK_COUNTS_MS = 5_000

interface NavContext {
  iframe: HTMLIFrameElement
  state: PreviewState
  basePath: string
}

const iframeNavContexts = new WeakMap<object, NavContext>()
let iframeNavListenerInstalled = false
/** When the user last did something beside the frames, which doesn't see what happens in them. */
let lastInput = 0

const noteInput = () => void (lastInput = performance.now())

/** The click that opened a page is none within it, so it has to run out first. */
async function isClickedIn(iframe: HTMLIFrameElement): Promise<boolean> {
  const left = lastInput + CLICK_COUNTS_MS - performance.now()
  if (navigator.userActivation.isActive && left > 0) await wait(left)
  return iframe.isConnected && navigator.userActivation.isActive
}

interface PageMessage {
  type?: unknown
  path?: unknown
  url?: unknown
}

async function answer({ data, source }: MessageEvent<PageMessage | null>) {
  const context = source && iframeNavContexts.get(source)
  if (!context?.state.root.isConnected || typeof data !== 'object') return
  const { type, path, url } = data ?? {}
  if (type === 'task-space:navigate' && typeof path === 'string') {
    const folder = context.basePath.split('/').slice(0, -1).join('/')
    const target = resolveSandboxAssetPath(folder, path)
    if (target) panel().openNamed(context.state, target)
  }
  const isWebAddress = type === 'task-space:open-external' && /^https?:\/\//i.test(String(url))
  if (isWebAddress && (await isClickedIn(context.iframe))) window.open(String(url), '_blank')
}

/** Lets the page in a frame ask for another file, or for a web address, by messages. */
export function registerIframeNavContext(
  iframe: HTMLIFrameElement,
  state: PreviewState,
  basePath: string,
): void {
  if (!iframe.contentWindow) return
  iframeNavContexts.set(iframe.contentWindow, { iframe, state, basePath })
  noteInput()
  if (iframeNavListenerInstalled) return
  iframeNavListenerInstalled = true
  window.addEventListener('message', answer)
  for (const type of ['pointerdown', 'pointerup', 'keydown'])
    window.addEventListener(type, noteInput, { capture: true })
}
