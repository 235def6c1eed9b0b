/*
 * Takes a message from the input to the agent. The turn is in the store before the session is even
 * opened, so the user sees the message at once and a failed start has a turn to show itself in.
 * The driver then runs the prompt, and a report hears how it went. Since the user can stop at any
 * await, the run is checked again after each.
 */
import { isBrowserOffline, NETWORK_OFFLINE_MESSAGE } from '../../../../shared/errors'
import type { ChatTurn } from '../../chatTurn'
import { settleWaitingQuestions } from '../../store/questions/waitingQuestions'
import type { ChatSendOptions } from '../types'
import type { TurnDriver } from './turnDriver'
import type { TurnParts, TurnReport } from './turnParts'
import type { TurnRun } from './turnRuns'

/** Shows a message at once, and brings it to the agent. */
export function createSend(parts: TurnParts, drive: TurnDriver) {
  const { store, isPrompting, isPromptSent, runs, session } = parts

  function beginTurn(text: string, message: ChatSendOptions): ChatTurn {
    // Whoever asks something else has no answer to give.
    settleWaitingQuestions(store.turns, 'completed')
    store.endTurn('end_turn')
    const { expertName, images, files, inspirations, skill, turnMeta } = message
    return store.startTurn(text, expertName, images, files, { inspirations, skill, ...turnMeta })
  }

  async function prompt(
    run: TurnRun,
    text: string,
    message: ChatSendOptions,
    report: () => TurnReport,
  ): Promise<string | undefined> {
    if (isBrowserOffline()) throw new Error(NETWORK_OFFLINE_MESSAGE)
    await session.start(message)
    // It was given up meanwhile.
    if (!runs.isCurrent(run)) return undefined
    // Asked for only now, so a message that fails or is given up during the start reaches no
    // report.
    const { settled, failed } = report()
    // Set before the prompt goes out: the driver reads it to tell a lost answer from a message
    // that never left, and the receipt below is told only while it is set.
    isPromptSent.value = true
    try {
      const result = await session.prompt(text, message)
      if (runs.isCurrent(run)) runs.noteReceived()
      settled(result, run.isStopped, !runs.isCurrent(run))
      return result.stopReason
    } catch (error) {
      failed(error, run.isStopped)
      throw error
    }
  }

  /** Does nothing while another turn runs. Rejects with the failure that the turn shows. */
  return async (text: string, message: ChatSendOptions = {}): Promise<void> => {
    const trimmed = text.trim()
    // Blank text passes if blocks or images come along.
    const isEmpty = !trimmed && !message.contentBlocks?.length && !message.imageBlocks?.length
    if (isEmpty || isPrompting.value) return
    parts.onBegin?.()
    // Read before the turn is added, or it would never be true.
    const isFirst = store.turns.length === 0
    const turn = beginTurn(message.userInput ?? message.displayText ?? trimmed, message)
    const run = runs.begin(message.onReceived)
    await drive(run, () =>
      prompt(run, trimmed, message, () => parts.onPrompt(turn, isFirst, message)),
    )
  }
}
