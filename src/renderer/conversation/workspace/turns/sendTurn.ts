import { isBrowserOffline, NETWORK_OFFLINE_MESSAGE } from '../../../../shared/errors'
import { forgetWorkspaceImages } from '../../../markdown/images/imageLoadCache'
import { useToolbarStore } from '../../../models/useToolbarStore'
import { clearPersistedChatError } from '../../diagnostics/chatErrorSnapshot'
import { reportExpertChatLog } from '../../diagnostics/chatLog'
import { settleWaitingQuestions } from '../../store/questions/waitingQuestions'
import type { TurnFiles } from '../files/turnFiles'
import type { TaskSession } from '../session/taskSession'
import type { ChatSendOptions, ChatSessionMeta, WorkspaceContext } from '../types'
import { promptInput, promptOptions } from './promptInput'
import type { TurnDriver } from './turnDriver'
import { createTurnReport } from './turnReport'
import type { SentTurn } from './turnReport'
import type { TurnRun, TurnRuns } from './turnRuns'

export interface SendParts {
  session: TaskSession
  runs: TurnRuns
  files: TurnFiles
  drive: TurnDriver
}

/** Shows a message at once, and brings it to the agent. */
export function createSend(
  workspace: WorkspaceContext,
  { session, runs, files, drive }: SendParts,
) {
  const { store, isPrompting, isPromptSent, sendError, taskId } = workspace

  function beginTurn(text: string, options: ChatSendOptions): SentTurn {
    // Whoever asks something else has no answer to give.
    settleWaitingQuestions(store.turns, 'completed')
    store.endTurn('end_turn')
    const isFirst = store.turns.length === 0
    const { expertName, images, files: attached, inspirations, skill } = options
    const turn = store.startTurn(text, expertName, images, attached, { inspirations, skill })
    return { id: turn.id, isFirst, text }
  }

  async function connect(options: ChatSendOptions): Promise<ChatSessionMeta> {
    if (isBrowserOffline()) throw new Error(NETWORK_OFFLINE_MESSAGE)
    const { systemPrompt, expertList, syncSkills } = options
    const meta = await session.ensureSession(
      { systemPrompt, expertList },
      { skipHistoryReplay: true },
    )
    await syncSkills?.(meta).catch((error: unknown) => {
      console.warn('[useChatWorkspace] syncSkills failed:', error)
    })
    return meta
  }

  async function prompt(
    run: TurnRun,
    prompt: string,
    turn: SentTurn,
    options: ChatSendOptions,
  ): Promise<string | undefined> {
    const { sessionId } = await connect(options)
    // It was given up meanwhile.
    if (!runs.isCurrent(run)) return undefined
    const { agentId, images, files: attached } = options
    const { text: content, isFirst } = turn
    const log = { conversationId: sessionId, agentId, content, isFirst, files: attached, images }
    void reportExpertChatLog({ ...log, model: useToolbarStore().selectedModel.value })
    files.beginTurnFileSnapshot()
    forgetWorkspaceImages(taskId())
    isPromptSent.value = true
    const report = createTurnReport(workspace, turn, options)
    try {
      const result = await window.api.sandbox.prompt(promptInput(prompt, options), {
        ...promptOptions(workspace, options),
        slotScope: 'chat',
      })
      if (runs.isCurrent(run)) runs.noteReceived()
      report.settled(result, run.isStopped, !runs.isCurrent(run))
      return result.stopReason
    } catch (error) {
      report.failed(error, run.isStopped)
      throw error
    }
  }

  /** Does nothing while another turn runs. Rejects with the failure that the turn shows. */
  return async (text: string, options: ChatSendOptions = {}): Promise<void> => {
    const trimmed = text.trim()
    const isEmpty = !trimmed && !options.contentBlocks?.length && !options.imageBlocks?.length
    if (isEmpty || isPrompting.value) return
    sendError.value = ''
    clearPersistedChatError(taskId())
    session.finishReplay()
    const turn = beginTurn(options.userInput ?? options.displayText ?? trimmed, options)
    const run = runs.begin(options.onReceived)
    await drive(run, () => prompt(run, trimmed, turn, options))
  }
}
