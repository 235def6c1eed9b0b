/** What a prompt needs to know of an expert; any part may be missing. */
export interface PromptExpert {
  name?: string
  desc?: string
  /** Slug, package address and marketplace of the plug-in that holds the persona. */
  plugin_name?: string
  plugin_url?: string
  marketplace?: string
  skills?: string[]
}

export type MaybeExpert = PromptExpert | null | undefined
