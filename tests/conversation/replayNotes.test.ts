/*
 * Checks the reports and diagnostic notes that restoring a history leaves behind. The first return
 * finds its conversation still open. The second comes after the cache was flushed and the
 * connection closed, so it starts from the cached copy and then loads the history.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import '../support/pageGlobals'

// Read once, when the page's code loads.
localStorage.setItem('chatReplayDiag', '1')
/**
 * Imported dynamically because static imports are evaluated before any statement of the module,
 * which would be before the flag is stored.
 */
const { startConversations } = await import('../support/conversation')
const { open } = await startConversations()

test('each return to a conversation is counted, and noted step by step on request', async () => {
  const { useHistoryRestore } = await import('../../src/renderer/chat/history/useHistoryRestore')
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const chat = open()
  await chat.send('/play text:1')
  const write = vi.spyOn(window.api, 'writeChatReplayDiag')
  const report = vi.spyOn(window.api.sandbox, 'reportBusiness')

  async function comeBack(workspace: typeof chat): Promise<unknown[]> {
    // Both spies are emptied first, so that a visit is judged by its own calls alone.
    write.mockClear()
    report.mockClear()
    // A detached scope holds the effects that the composable creates outside a component, and
    // `stop` ends them.
    const scope = effectScope(true)
    await scope.run(() => useHistoryRestore(chat.taskId, workspace).restoreHistory())
    scope.stop()
    const notes = write.mock.calls.map(([note]) => (note as { event: string }).event)
    const results = report.mock.calls.map(([{ name, result }]) => `${name} ${result}`)
    return [results, notes]
  }

  expect(await comeBack(chat)).toEqual([
    ['chat_history_restore ok'],
    ['restore-enter', 'restore-cache-decision', 'restore-success'],
  ])

  // The order matters: the cache has to be written while the conversation still exists.
  await chat.flushHistoryCache()
  chat.dispose()
  await window.api.sandbox.disconnect(chat.taskId)
  expect(await comeBack(open(chat.taskId))).toEqual([
    ['chat_history_restore cache_first', 'chat_history_restore ok'],
    [
      'restore-enter',
      'restore-coord',
      'restore-cache-decision',
      'ensure-enter',
      'ensure-pending',
      'ensure-pending-reset',
      'history-stale-removed',
      'history-frame',
      'history-frame',
      'ensure-done',
      'restore-success',
      'cache-write',
    ],
  ])
})
