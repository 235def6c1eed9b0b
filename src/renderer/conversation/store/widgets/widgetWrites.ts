/*
 * Keeps HTML widgets as files and lists each one among its turn's artifacts. A path is marked as
 * persisted before its write begins, which stops a second write for the same widget, and the mark
 * is taken back on failure. Live turns write at once, while turns of a past first ask the
 * workspace which files exist. Pending writes are tracked so that a caller can wait for them.
 */
import { normalizeArtifactPath, SANDBOX_WORKSPACE_DIR } from '../../../../shared/artifactPaths'
import type { ChatTurn, WidgetPayload } from '../../chatTurn'
import type { MessageStoreOptions } from '../options'
import type { SessionArtifacts } from '../sessionArtifacts'
import { buildWidgetArtifactPath } from './widgetFile'

/** Saves each HTML widget once as a file of the task's workspace, where the user opens it. */
export function createWidgetWrites(artifacts: SessionArtifacts, options: MessageStoreOptions) {
  const persistedWidgetPaths = new Set<string>()
  const pendingWidgetWrites = new Set<Promise<void>>()

  let listing: Promise<Set<string>> | undefined

  /** Widgets of one replay share the answer. */
  function listWorkspace(): Promise<Set<string>> {
    // Calls made while a listing is under way get the same promise. It is cleared once settled,
    // also after a failure, so a later replay asks afresh.
    listing ??= window.api.sandbox
      .listSandboxFiles({
        dirPath: SANDBOX_WORKSPACE_DIR,
        sessionKey: options.getSessionKey?.(),
        throwOnNotReady: true,
      })
      .then((files) => new Set(files.map((file) => normalizeArtifactPath(file.path))))
      .finally(() => (listing = undefined))
    return listing
  }

  /** A past tells of files that were changed since. */
  async function restore(path: string, code: string): Promise<void> {
    // If the workspace cannot be listed, nothing is written, as a file there might be replaced.
    // The path is forgotten, so the next sighting checks again.
    const files = await listWorkspace().catch(() => undefined)
    if (!files) persistedWidgetPaths.delete(path)
    else if (!files.has(path)) await write(path, code)
  }

  async function write(path: string, code: string): Promise<void> {
    // Being async, this turns an error thrown at once into a rejection, so the catch below covers
    // both.
    const save = async () => window.api.sandbox.writeFile(path, code, options.getSessionKey?.())
    const { success, error } = await save().catch((error: unknown) => ({ success: false, error }))
    if (success) return
    console.warn('[useMessageStore] widget 落盘失败:', path, error)
    // There is no such file; the widget's next sighting tries again.
    persistedWidgetPaths.delete(path)
    artifacts.dropFile(normalizeArtifactPath(path))
  }

  return {
    persistHtmlWidget(turn: ChatTurn, payload: WidgetPayload): void {
      const code = payload.widgetCode.trim()
      if (payload.renderMode !== 'html' || !code) return
      const path = buildWidgetArtifactPath(payload)
      // This comes before the check for known paths, so another turn that shows the same widget
      // lists the file too.
      artifacts.mergeSessionArtifacts([{ path, operation: 'create' }], turn)
      if (persistedWidgetPaths.has(path)) return
      persistedWidgetPaths.add(path)
      const save = turn.isHistory ? restore : write
      // The callback runs only after the promise settles, when pending has long been assigned.
      const pending = save(path, code).finally(() => pendingWidgetWrites.delete(pending))
      pendingWidgetWrites.add(pending)
    },
    // Only the writes pending at the time of the call are awaited, not those that begin later.
    waitForWidgetWrites: async () => void (await Promise.all(pendingWidgetWrites)),
  }
}
