/*
 * Fits one task to the general turn logic of createTurns. The agent object opens the session and
 * passes prompts and cancels to the sandbox, while the callbacks clear the last error at the
 * beginning, report the prompt, and write a normal end or a failure to the store. The store, the
 * session and sendError are shared with the rest of the workspace, so what is set here shows there
 * at once.
 */
import { isSessionGone } from '../../../../shared/errors/turn'
import { forgetWorkspaceImages } from '../../../markdown/images/imageLoadCache'
import { useToolbarStore } from '../../../models/useToolbarStore'
import { reportBusiness } from '../../../reporting/bizTracker'
import { reportExpertChatLog } from '../../diagnostics/chatLog'
import type { TurnFiles } from '../files/turnFiles'
import { replaceIfReadonly } from '../sandbox/replaceIfReadonly'
import type { TaskSession } from '../session/taskSession'
import type { WorkspaceContext } from '../types'
import { createTurns } from './createTurns'
import { promptInput, promptOptions } from './promptInput'
import type { AgentSession } from './turnParts'
import { createTurnReport } from './turnReport'
import type { TurnRuns } from './turnRuns'

interface TaskParts {
  session: TaskSession
  runs: TurnRuns
  files: TurnFiles
  saveLater(): void
}

/** The turns of a task, which keep its files, its place in the list and its stored past up to date. */
export function createTurnsOfTask(workspace: WorkspaceContext, parts: TaskParts) {
  const { store, taskId, sendError } = workspace
  const { session, runs, files, saveLater } = parts

  const agent: AgentSession = {
    async start({ systemPrompt, expertList, syncSkills }) {
      const init = { systemPrompt, expertList }
      // Must come before syncSkills, which takes the meta returned here. A failure to connect
      // rejects start, whereas a failed sync is only logged and the turn goes on.
      const meta = await session.ensureSession(init, { skipHistoryReplay: true })
      await syncSkills?.(meta).catch((error: unknown) => {
        console.warn('[useChatWorkspace] syncSkills failed:', error)
      })
      // Not awaited, so start resolves without waiting for the files.
      void files.beginTurn()
    },
    prompt: (text, message) =>
      window.api.sandbox.prompt(promptInput(text, message), {
        ...promptOptions(workspace, message),
        // Only messages count among those that are answered at once.
        ...(message && { slotScope: 'chat' }),
      }),
    // Without window.api the optional chain skips the catch as well, and cancel resolves with
    // undefined.
    cancel: async () =>
      window.api?.sandbox.cancel(taskId()).catch((error: unknown) => {
        console.warn('[useChatWorkspace] cancel failed:', error)
      }),
    restore: session.noteBehind,
  }

  return createTurns({
    ...workspace,
    runs,
    session: agent,
    key: taskId,
    hostKey: taskId,
    // The details are spread last, so a field of theirs called name or session_id would win over
    // the one given here.
    report: (name, details) => reportBusiness({ name, session_id: taskId(), ...details }),

    onBegin() {
      sendError.value = ''
      session.finishReplay()
    },

    onAbort: (had_running_turn) =>
      reportBusiness({ name: 'chat_abort', session_id: taskId(), had_running_turn }),

    onPrompt({ id, userMessage }, isFirst, message) {
      const { content, files: attached, images } = userMessage
      void reportExpertChatLog({
        conversationId: session.meta().sessionId,
        agentId: message.agentId,
        content,
        isFirst,
        files: attached,
        images,
        model: useToolbarStore().selectedModel.value,
      })
      forgetWorkspaceImages(taskId())
      return createTurnReport(workspace, { id, isFirst, text: content }, message)
    },

    finalizeTurnOnEnd(stopReason) {
      // The last error is read before endTurn runs, since arguments are evaluated first. saveLater
      // follows endTurn, so that the turn is already closed when a save is asked for.
      store.endTurn(stopReason, store.getLastEndTurnError())
      replaceIfReadonly(workspace, session)
      saveLater()
    },

    handlePromptCatch(error, { message, code, action, isReadonlyFs }) {
      sendError.value = message
      store.errorTurn(message, code, action)
      // The host has noticed it itself.
      if (isReadonlyFs) session.resetForRebuild()
      // This looks at the raw text of the error, not at the message made for the user. Anything
      // can be thrown, so a value without a message counts as an empty text.
      if (isSessionGone((error as Error | undefined)?.message ?? '')) session.noteForgotten()
    },

    onEnd: workspace.onTurnEnd,
  })
}
