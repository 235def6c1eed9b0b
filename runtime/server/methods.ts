/*
 * Ties the name of each call to a small function that unpacks the arguments and hands them to the
 * part of the engine that does the work. Some entries answer at once and others with a promise, so
 * the caller has to await the value. Calls that only change something answer null. What goes wrong
 * is thrown from here, to be turned into an answer by the caller.
 */
import type { ZuvCalls } from '../../src/shared/localRuntime'
import type { Attachments } from '../attachments'
import type { Credentials } from '../credentials'
import type { Interactions } from '../interactions/interactions'
import type { ModelDirectory } from '../models/modelDirectory'
import type { Models } from '../models/models'
import type { Sessions } from '../sessions/sessions'
import type { Settings } from '../settings/settings'

export interface Engine {
  sessions: Sessions
  interactions: Interactions
  models: Models
  directory: ModelDirectory
  settings: Settings
  credentials: Credentials
  attachments: Attachments
}

/**
 * Built from ZuvCalls, so a name added there without an entry here, or an entry with the wrong
 * value, doesn't compile.
 */
type Methods = {
  [Name in keyof ZuvCalls]: (
    args: ZuvCalls[Name]['args'],
  ) => ZuvCalls[Name]['value'] | Promise<ZuvCalls[Name]['value']>
}

/** What the program can ask for, by name. */
export const createMethods = ({
  sessions,
  interactions,
  models,
  directory,
  settings,
  credentials,
  attachments,
}: Engine): Methods => ({
  'session/create': ({ request: { cwd } }) => ({ sessionId: sessions.create({ cwd }) }),
  'session/prompt'({ request: { sessionId, content } }) {
    // The turn isn't awaited: accepted means that it was handed over, and how it goes is heard by
    // following the session.
    void sessions.prompt(sessionId, content)
    return { accepted: true }
  },
  'session/cancel'({ request: { sessionId } }) {
    sessions.open(sessionId).cancel()
    return null
  },
  'session/selectModel'({ request: { sessionId, provider, model } }) {
    // Takes effect with the next lookup of the model, which the session makes for each prompt.
    sessions.open(sessionId).selectModel({ provider, model })
    return null
  },
  'session/list': ({ _request: { cursor } }) => sessions.list(cursor),
  'session/attachment': ({ request: { sessionId, attachmentId } }) =>
    attachments.open(sessionId, attachmentId),
  'session/modelCatalog': models.catalog,
  'settings/describe': settings.describe,
  'settings/mutate': settings.mutate,
  'credentials/describe': ({ refs }) => credentials.describe(refs),
  'credentials/set'({ ref, value }) {
    credentials.set(ref, value)
    return null
  },
  'llm/listConfigurableProviders': directory.configurable,
  'llm/listProviders': directory.active,
  'llm/discoverModels': ({ request }) => directory.discover(request),
  '$events/result'({ clientId, eventId, outcome }) {
    // Passes the outcome on to whoever is waiting for the answer to this event.
    interactions.answer(clientId, eventId, outcome)
    return null
  },
})
