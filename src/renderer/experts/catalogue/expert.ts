/** A category or tag. */
export interface ExpertField {
  id: number
  name: string
  isHot: boolean
}

/** An expert as the list shows one. */
export interface Expert {
  id: number
  /** By which every view finds an expert. */
  agent_code: string
  name: string
  avatar: string
  description: string
  certification: string
  chatCnt: number
  fieldTags: ExpertField[]
  majorTags: ExpertField[]
  identityTags: ExpertField[]
  plugin_name: string
  plugin_url: string
  marketplace: string
}

export interface ExpertProject {
  title: string
  titleEn: string
  subtitle: string
  subtitleEn: string
  /** An address, or empty. */
  cover: string
}

/** What the full profile of a featured expert adds. */
export interface ExpertShowcase {
  title: string
  titleEn?: string
  subtitle: string
  subtitleEn?: string
  website: string
  bio: string
  bioEn?: string
  projects: ExpertProject[]
}

/** An expert as the detail dialog shows one. */
export interface ExpertInfo extends Partial<ExpertShowcase> {
  id: number
  agent_code: string
  name: string
  avatar: string
  school: string
  tags: string[]
  chatCnt: number
  description: string
  questions: string[]
  subtitle: string
  bio: string
  projects: ExpertProject[]
  plugin_name: string
  plugin_url: string
  marketplace: string
}
