import type { HomeExpertLite } from '../../handOver/homeExpert'

export type ExpertPlugin = Partial<
  Pick<HomeExpertLite, 'name' | 'plugin_name' | 'plugin_url' | 'marketplace'>
>

export interface ExpertPluginItem {
  slug: string
  packageUrl?: string
  /** Empty stands for one that is called like the plug-in. */
  marketplace: string
}

/** What has to be delivered before an agent can take on the expert's persona. */
export function buildExpertPluginItems(expert?: ExpertPlugin | null): ExpertPluginItem[] {
  const slug = expert?.plugin_name?.trim()
  if (!slug) return []
  const marketplace = expert?.marketplace?.trim() ?? ''
  return [{ slug, marketplace, ...(expert?.plugin_url && { packageUrl: expert.plugin_url }) }]
}
