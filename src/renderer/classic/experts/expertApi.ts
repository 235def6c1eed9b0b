/*
 * Answers questions about experts, partly from data that the program brings along and partly from
 * the backend. The expert list and its categories are local; fields, skills and their binding go
 * through `zobrinRequest`. A configuration is looked for in a local file first and asked of the
 * backend if that yields none, and a published one is then put into `ExpertConfigCache` and its
 * skills are synced. That cache in turn calls `getExpertChatConfig`; the two find each other
 * through `window` when called, so both have to be set there.
 */
import { log } from '../text/hostLog'
import { normalizeFieldList } from './expertFields'
import { findLocalExpert, getLocalCategories, mapLocalExperts } from './localExperts'
import type { ExpertCategory } from './localExperts'
import type { ExpertChatConfig, ExpertId, SkillItem } from './skillItem'

const BASE = '/scrivell/v1/qf'
const OTHER_CATEGORY = '其它'

type Data = Record<string, unknown>

/**
 * Not silent unless asked; of the calls here only the one for the field list asks.
 */
const get = (path: string, label: string, data?: Data, silent = false) =>
  window.AuthUtils!.zobrinRequest!(`${BASE}/${path}`, data, 'GET', silent, label)
const post = (path: string, label: string, data: Data) =>
  window.AuthUtils!.zobrinRequest!(`${BASE}/${path}`, data, 'POST', false, label)

/**
 * Lets callers map and count without a check when a reply lacks its list.
 */
const asList = (value: unknown): any[] => (Array.isArray(value) ? value : [])

async function readLocalConfig(id: ExpertId): Promise<ExpertChatConfig | undefined> {
  // Each undefined from here on sends the caller to the backend: an expert that is not local, a
  // file that is not there, or one that cannot be read.
  const expert = findLocalExpert(id)
  if (!expert) return undefined
  try {
    const reply = await fetch(`app://experts/configs/${expert.expert_id}.json`)
    return reply.ok ? ((await reply.json()) as ExpertChatConfig) : undefined
  } catch (error) {
    log(`[ExpertApi] 读取本地专家配置失败 ${id}: ${(error as Error).message}`)
    return undefined
  }
}

/** Whoever talks to the expert next finds the configuration at hand, and the skills installed. */
function finalizeExpertConfig(id: ExpertId, config: ExpertChatConfig): void {
  // Keeping is a convenience: if it throws, the configuration still reaches the caller.
  try {
    window.ExpertConfigCache?.set(id, config)
  } catch {}
  const skills = asList(config.skills)
  if (skills.length === 0) return
  // Not awaited, so that the conversation need not wait for the installation; the catch keeps a
  // failure from becoming an unhandled rejection.
  window.ExpertSkillSync?.syncSkillsInBackground(id, skills).catch((error: Error) =>
    log(`[ExpertApi] 后台同步专家技能失败 ${id}: ${error.message}`),
  )
}

export const expertApi = {
  getExpertListV2: async () => ({ school_list: [], vip_list: mapLocalExperts(), mentor_list: [] }),
  getCategoryList: async () => getLocalCategories(),
  // Gives 0 if no category has that name.
  resolveOtherCategoryId: (categories: ExpertCategory[]) =>
    categories.find(({ name }) => name === OTHER_CATEGORY)?.id ?? 0,

  getExpertFieldList: async () =>
    normalizeFieldList((await get('expert/field_config_list', '获取领域标签', {}, true))?.list),
  getExpertDistillSkills: async (): Promise<SkillItem[]> =>
    asList((await get('expert_distill_skills', '获取蒸馏技能列表'))?.skills),

  /** A draft is its author's alone: it is neither kept nor are its skills installed. */
  async getExpertChatConfig(id: ExpertId, draft = false): Promise<ExpertChatConfig> {
    // Spreading false adds nothing, so a published request has no `draft` member at all.
    const request = { expert_id: id, ...(draft && { draft: 'true' }) }
    const config: ExpertChatConfig =
      (await readLocalConfig(id)) ?? (await get('expert/chat_config', '获取专家配置', request))
    if (!draft) finalizeExpertConfig(id, config)
    return config
  },

  getAvailableSkills: async (expert_id: ExpertId) =>
    asList((await get('skill/available_list', '获取可用技能', { expert_id }))?.list),
  getExpertSkills: async (expert_id: ExpertId) =>
    asList((await get('skill/expert_list', '获取已绑定技能', { expert_id }))?.list),
  // The reply is dropped, but a failed request still rejects.
  async bindSkill(expert_id: ExpertId, skill_id: number): Promise<void> {
    await post('skill/bind', '绑定技能', { expert_id, skill_id })
  },
  async unbindSkill(expert_id: ExpertId, skill_id: number): Promise<void> {
    await post('skill/unbind', '解绑技能', { expert_id, skill_id })
  },
  uploadSkill: (skill: Data) => post('skill/upload', '上传技能', skill),
}

export type ExpertApi = typeof expertApi
