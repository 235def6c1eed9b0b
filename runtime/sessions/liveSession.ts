import { readFileSync } from 'node:fs'
import path from 'node:path'
import { createAgentSession, createWorkspace, isUpdate, userWords } from '../../agent'
import type { Agent, PromptBlock, SessionRecord, StopReason, UpdateRecord } from '../../agent'
import type { FollowItem, ModelSelection, ZuvContentBlock } from '../../src/shared/localRuntime'
import type { Attachments } from '../attachments'
import { failure } from '../failure'
import { createNarrator } from '../follow/narrator'
import type { Told } from '../follow/narrator'
import type { Interactions } from '../interactions'
import type { Models } from '../models'
import type { OpenedSession } from '../storage/sessionFile'
import type { SessionNote } from '../storage/sessionStore'
import { askThroughHost } from './askThroughHost'

const TITLE_LENGTH = 60

export interface LiveSessionOptions extends OpenedSession {
  models: Models
  attachments: Attachments
  interactions: Interactions
  /** Keeps what a list tells of the session. */
  note(note: SessionNote): void
}

/** The program writes what an expert or the product tells the agent into the working folder. */
function systemPromptIn(cwd: string): string {
  try {
    return readFileSync(path.join(cwd, 'AGENTS.md'), 'utf8')
  } catch {
    return ''
  }
}

/** What was streamed already would be shown twice: thoughts have no other place than the stream. */
function withoutThoughts(told: Told): Told {
  if (told.type !== 'event' || told.event.type !== 'assistant/message') return told
  const { data } = told.event
  const content = data.message.content.filter(({ type }) => type === 'text')
  return { ...told, event: { ...told.event, data: { ...data, message: { content } } } }
}

/** A session that is at work or looked at. */
export function createLiveSession(options: LiveSessionOptions) {
  const { header, transcript, models, attachments, interactions } = options
  const { id, cwd, parentSessionId, origin } = header
  const followers = new Set<(item: FollowItem) => void>()
  const narrator = createNarrator(id)
  for (const record of transcript.records) narrator.tell(record)
  let revision = 0
  let selection: ModelSelection | undefined
  let running = 0

  const agent: Agent = { models: [], run: (turn) => models.find(selection).agent.run(turn) }

  function tell(record: SessionRecord): void {
    if (isUpdate(record) ? record.update.sessionUpdate === 'user_message_chunk' : true) note()
    for (const told of narrator.tell(record)) {
      const item: FollowItem =
        told.type === 'event'
          ? (withoutThoughts(told) as FollowItem)
          : { ...told, frame: { ...told.frame, revision: ++revision } }
      for (const hear of followers) hear(item)
    }
  }

  const session = createAgentSession({
    agent,
    transcript,
    workspace: createWorkspace(cwd),
    systemPrompt: () => systemPromptIn(cwd),
    receive: (prompt) => attachments.read(id, prompt),
    ask: askThroughHost(interactions, parentSessionId ?? id),
    listener: { onRecord: tell, onFile: () => {} },
  })

  function note(): void {
    const isFirst = (record: SessionRecord) =>
      isUpdate(record) && record.update.sessionUpdate === 'user_message_chunk'
    const first = transcript.records.find(isFirst) as UpdateRecord | undefined
    const title = first && userWords(first.update.content as PromptBlock[]).split('\n')[0]!
    options.note({
      title: title?.slice(0, TITLE_LENGTH) ?? '',
      cwd,
      updatedAt: Date.now(),
      blank: !first,
      ...(parentSessionId && { parentSessionId }),
      ...(origin && { origin }),
    })
  }

  return {
    isIdle: () => running === 0 && followers.size === 0,
    isRunning: () => running > 0,
    cancel: session.cancel,
    selectModel: (wanted: ModelSelection) => void (selection = wanted),

    /** Fails for a message that the model can't take; the turn itself is heard by following. */
    prompt(content: ZuvContentBlock[]): Promise<StopReason> {
      const { model } = models.find(selection)
      if (!model.supportsImages && content.some(({ type }) => type === 'image'))
        throw failure('ATTACHMENT_INVALID', `image prompts were not advertised by ${model.name}`)
      running++
      return session.prompt(attachments.toPrompt(id, content), model.id).finally(() => running--)
    },

    /** The past, then all that happens. */
    follow(hear: (item: FollowItem) => void): () => void {
      const past = createNarrator(id)
      const told = transcript.records.flatMap(past.tell)
      const events = told.flatMap((one) => (one.type === 'event' ? one.event : []))
      hear({
        type: 'snapshot',
        records: [...events, ...past.unfinished()].map((event) => ({ type: 'event', event })),
        projections: { values: {} },
        assistantStream: { revision },
      })
      followers.add(hear)
      return () => followers.delete(hear)
    },
  }
}

export type LiveSession = ReturnType<typeof createLiveSession>
