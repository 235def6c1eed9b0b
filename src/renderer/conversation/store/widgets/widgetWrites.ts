import type { ChatTurn, WidgetPayload } from '../../chatTurn'
import type { MessageStoreOptions } from '../options'
import type { SessionArtifacts } from '../sessionArtifacts'
import { buildWidgetArtifactPath } from './widgetFile'

/** Saves each HTML widget once as a file of the task's workspace, where the user opens it. */
export function createWidgetWrites(artifacts: SessionArtifacts, options: MessageStoreOptions) {
  const persistedWidgetPaths = new Set<string>()
  const pendingWidgetWrites = new Set<Promise<void>>()

  async function write(path: string, code: string): Promise<void> {
    const save = async () => window.api.sandbox.writeFile(path, code, options.getSessionKey?.())
    const { success, error } = await save().catch((error: unknown) => ({ success: false, error }))
    if (success) return
    console.warn('[useMessageStore] widget 落盘失败:', path, error)
    // There is no such file; the widget's next sighting tries again.
    persistedWidgetPaths.delete(path)
    artifacts.pruneMissingArtifacts((known) => known === path)
  }

  return {
    persistHtmlWidget(turn: ChatTurn, payload: WidgetPayload): void {
      const code = payload.widgetCode.trim()
      if (payload.renderMode !== 'html' || !code) return
      const path = buildWidgetArtifactPath(payload)
      artifacts.mergeSessionArtifacts([{ path, operation: 'create' }], turn)
      if (persistedWidgetPaths.has(path)) return
      persistedWidgetPaths.add(path)
      const pending = write(path, code).finally(() => pendingWidgetWrites.delete(pending))
      pendingWidgetWrites.add(pending)
    },
    waitForWidgetWrites: async () => void (await Promise.all(pendingWidgetWrites)),
  }
}
