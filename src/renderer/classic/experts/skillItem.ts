/** A skill as the backend names it. */
export interface SkillItem {
  skill_id?: string
  skill_slug: string
  skill_name?: string
  name_cn?: string
  description?: string
  package_url?: string
  version?: string
  category?: string
}

/** How a conversation with an expert is set up; everything but the skills is passed on as it came. */
export interface ExpertChatConfig {
  skills?: SkillItem[]
  [field: string]: unknown
}

export type ExpertId = number | string

export interface ExpertSkillSyncDetail {
  slug: string
  remoteVersion: string
  localVersion: string
  action: 'install' | 'update' | 'skip'
  success: boolean
  error?: string
}

export interface ExpertSkillSyncResult {
  total: number
  skipped: number
  succeeded: number
  failed: number
  details: ExpertSkillSyncDetail[]
}

export function summarize(details: ExpertSkillSyncDetail[]): ExpertSkillSyncResult {
  const skipped = details.filter(({ action }) => action === 'skip').length
  const failed = details.filter(({ success }) => !success).length
  const { length: total } = details
  return { total, skipped, succeeded: total - skipped - failed, failed, details }
}
