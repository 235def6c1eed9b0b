import { i18n } from '../../src/renderer/i18n'
import {
  connectPreviews,
  previewFile,
  togglePreviewWrap,
} from '../../src/renderer/taskSpace/previews'
import type { PreviewState, TaskFileResult } from '../../src/renderer/taskSpace/previews'
import { element, symbol } from '../../src/renderer/ui/element'
import { decodeText } from '../../src/shared/text/decodeText'
import { schemeAddresses } from '../../src/shell/inPage/schemeAddresses'
import { translateAddresses } from '../../src/shell/inPage/translateAddresses'
import '../../src/renderer/ui/iconFont'
import '../../src/renderer/ui/styles'

declare global {
  interface Window {
    previews: {
      /** What buttons and messages led to. */
      acts: string[]
      sizes: Record<string, number>
      show(path: string): Promise<void>
      setLocale(locale: string): void
    }
  }
}

translateAddresses(schemeAddresses(['app', 'sandbox-file']))

const acts: string[] = []
const sizes: Record<string, number> = {}
const previewEl = element('div', 'task-space__preview', { 'data-role': 'preview' })
const root = element('aside', 'task-space', {}, previewEl)
root.style.cssText = 'display: flex; width: 100%; height: 100vh'
document.querySelector('#app')!.append(root)
const state: PreviewState = {
  taskId: 'task',
  root,
  previewEl,
  previewingPath: null,
  workspaceDir: null,
}

async function readSandboxFile(path: string): Promise<TaskFileResult> {
  const response = await fetch(`sandbox-file://media/file?p=${encodeURIComponent(path)}`)
  if (!response.ok) return { type: 'text', error: '文件不存在或已被删除' }
  return { type: 'text', content: decodeText(new Uint8Array(await response.arrayBuffer())) }
}

connectPreviews({
  setPreviewingPath: (panel, path) => void (panel.previewingPath = path),
  syncSelectedState: () => {},
  lookupListedFile: (_, path) => ({ size: sizes[path] }),
  openNamed: (_, path) => void acts.push(`open ${path}`),
  asListed: (_, path) => path,
  findState: () => state,
  isLocalTask: () => false,
  navIcon: (_, name) => symbol(name),
  readSandboxFile,
  findCopy: async () => null,
  checkSandboxFileExists: async (path) => path in sizes,
})

// As the panel does: one listener for everything that stands in it.
root.addEventListener('click', ({ target }) => {
  const action = (target as Element).closest('[data-action]')?.getAttribute('data-action')
  if (action === 'toggle-wrap') togglePreviewWrap(previewEl)
  else if (action) acts.push(action)
})

Object.assign(window, {
  stage: {},
  api: {
    openExternal: async (url: string) => void acts.push(`outside ${url}`),
    sandbox: { getDataEndpoint: async () => 'http://sandbox', reportBusiness: async () => {} },
  },
})
window.previews = {
  acts,
  sizes,
  show: (path) => previewFile(state, path),
  setLocale: (locale) => void (i18n.global.locale.value = locale as 'zh-CN'),
}
