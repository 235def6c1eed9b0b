/*
 * Joins a stored transcript, a model, the tools and the user's consent into one session that can
 * be prompted and followed. A prompt is checked against the selected model, turned into the
 * agent's form and run; each record that results goes through the listener to the lists, the
 * pressure board and the followers. The transcript's records array is shared by the followers, the
 * tools and the returned object. For a sub-agent, questions, attachments and the expert go by the
 * parent's id, its own records and pressure by its own.
 */
import { createAgentSession, isUpdate, isUserMessage } from '../../agent'
import type { Agent, Delegate, SessionRecord, StopReason } from '../../agent'
import type {
  ModelSelection,
  ZuvContentBlock,
  ZuvPermissionMode,
} from '../../src/shared/localRuntime'
import type { Attachments } from '../attachments'
import type { Provisions } from '../deployment/loadPlugins'
import { failure } from '../failure'
import { pressureIn } from '../follow/contextPressure'
import type { PressureBoard } from '../follow/contextPressure'
import { createFollowers } from '../follow/followers'
import { createUserTalk } from '../interactions/askUser'
import type { Interactions } from '../interactions/interactions'
import type { Models } from '../models/models'
import { createLocalWorkspace } from '../rights/localWorkspace'
import type { OpenedSession } from '../storage/sessionFile'
import { createLocalTools } from './localTools'
import { systemPromptFor } from './systemPrompt'

/** What all sessions share. */
export interface Surroundings {
  models: Models
  attachments: Attachments
  interactions: Interactions
  provisions: Provisions
  mode: ZuvPermissionMode
  env: NodeJS.ProcessEnv
  skillFolders: string[]
  pressures: PressureBoard
}

export interface LiveSessionOptions extends Surroundings, OpenedSession {
  /** Something that lists tell of the session has changed. */
  onChange(): void
  delegate?: Delegate
}

/**
 * Of the updates just the user's messages count, as title and blank depend on them; the stream of
 * other updates would otherwise refresh the lists for nothing.
 */
const changesList = (record: SessionRecord) => !isUpdate(record) || isUserMessage(record)

/** A session that is at work or looked at. */
export function createLiveSession(options: LiveSessionOptions) {
  const { header, transcript, memory, models, attachments, interactions, pressures } = options
  const { skillFolders, mode, provisions } = options
  const { id, cwd, parentSessionId } = header
  const followers = createFollowers(id, transcript.records)
  // No screen knows the session of a sub-agent.
  const user = createUserTalk(interactions, parentSessionId ?? id)
  /** A sub-agent works for whoever speaks in its parent. */
  const findExpert = () => provisions.findExpert(parentSessionId ?? id)
  let selection: ModelSelection | undefined
  // A count, not a flag, because prompts can overlap: with two of them, the first to end takes it
  // from 2 to 1 and the session still counts as running.
  let running = 0

  // The model is looked up anew for each turn, so a selection made after the session was created
  // is respected.
  const agent: Agent = { models: [], run: (turn) => models.find(selection).agent.run(turn) }

  const session = createAgentSession({
    agent,
    transcript,
    memory,
    workspace: createLocalWorkspace({
      cwd,
      mode,
      // A sub-agent is told of what the user gave to its parent.
      readable: () => [
        ...skillFolders,
        attachments.folderOf(parentSessionId ?? id),
        ...(findExpert() ? [findExpert()!.pluginRoot] : []),
      ],
    }),
    tools: createLocalTools({ ...options, cwd, user, past: transcript.records }),
    // A function, so the expert is looked up when the prompt is needed and not fixed at creation.
    systemPrompt: () => systemPromptFor(cwd, skillFolders, findExpert()),
    receive: (prompt) => attachments.read(id, prompt),
    ask: user.ask,
    approve: user.approve,
    listener: {
      onRecord(record) {
        if (changesList(record)) options.onChange()
        const pressure = pressureIn(record)
        // Records that tell nothing of the pressure leave the last known value in place.
        if (pressure) pressures.set(id, pressure)
        followers.tell(record)
      },
      onFile: () => {},
      onSign: followers.sign,
    },
  })

  return {
    header,
    records: transcript.records,
    follow: followers.add,
    cancel: session.cancel,
    isRunning: () => running > 0,
    // A session that someone still follows isn't idle, even when no turn runs.
    isIdle: () => running === 0 && followers.isEmpty(),
    selection: () => selection,
    // Called without a model it clears the selection, and models.find gets undefined again.
    selectModel: (wanted?: ModelSelection) => void (selection = wanted),

    /** Fails for a message that the model can't take; the turn itself is heard by following. */
    prompt(content: ZuvContentBlock[]): Promise<StopReason> {
      // Both this lookup and the image check come before the count goes up, so a refused message
      // doesn't leave the session marked as running. They throw directly, not through the promise.
      const { model } = models.find(selection)
      if (!model.supportsImages && content.some(({ type }) => type === 'image'))
        throw failure('ATTACHMENT_INVALID', `image prompts were not advertised by ${model.name}`)
      const prompt = attachments.toPrompt(id, content)
      running++
      // Counts down after a failed turn as well as after a good one.
      return session.prompt(prompt, model.id).finally(() => running--)
    },
  }
}

export type LiveSession = ReturnType<typeof createLiveSession>
