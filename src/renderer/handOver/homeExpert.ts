/** An expert as the composer carries it. */
export interface HomeExpertLite {
  /** 0 when unknown. */
  id: number
  name: string
  desc: string
  avatar: string
  /** The expert's key everywhere else. */
  agent_code: string
  rawExpertId: string
  plugin_name?: string
  plugin_url?: string
  marketplace?: string
}

/** What the backend tells of an expert, in the list and in the details. */
export interface ExpertSource {
  id?: number
  name: string
  description: string
  avatar?: string
  agent_code: string
  plugin_name?: string
  plugin_url?: string
  marketplace?: string
}

/** The plug-in comes along: without its name it is not installed before the first message. */
export const toHomeExpertLite = (expert: ExpertSource): HomeExpertLite => ({
  id: expert.id ?? 0,
  name: expert.name,
  desc: expert.description,
  avatar: expert.avatar ?? '',
  agent_code: expert.agent_code,
  rawExpertId: expert.agent_code,
  plugin_name: expert.plugin_name,
  plugin_url: expert.plugin_url,
  marketplace: expert.marketplace,
})

/** Details without an agent code name nobody who could be asked. */
export const expertInfoToHomeExpertLite = (expert: ExpertSource): HomeExpertLite | null =>
  expert.agent_code ? toHomeExpertLite(expert) : null
