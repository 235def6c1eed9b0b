/*
 * Builds the page's record of a session, blank or from the host's answer: missing ids become empty
 * strings, a list that is no array becomes empty, and the loss fields appear only when truthy.
 */
import type { InitSessionResult } from '../../../../shared/hostServices'
import type { ChatSessionMeta } from '../types'

export const emptyMeta = (sessionId: string): ChatSessionMeta => ({
  sessionId,
  sandboxId: '',
  installedSkillSlugs: [],
})

export const toSessionMeta = (result: InitSessionResult): ChatSessionMeta => ({
  sessionId: result.sessionId || '',
  sandboxId: result.sandboxId || '',
  installedSkillSlugs: Array.isArray(result.installedSkillSlugs) ? result.installedSkillSlugs : [],
  ...(result.historyLost && { historyLost: true }),
  ...(result.lostSessionId && { lostSessionId: result.lostSessionId }),
})
