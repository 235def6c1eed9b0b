// Where a cloud sandbox keeps the plug-ins of experts.
const SANDBOX_PLUGIN_INPLACE_ROOT = '/root/.spindrel/local_plugins'
const SANDBOX_PLUGIN_CACHE_ROOT = '/root/.spindrel/plugins/cache'
export const PLUGIN_REGISTRY_FILE = '/root/.spindrel/plugins/installed_plugins.json'

export const resolveMarketplace = (marketplace: string | undefined, slug: string): string =>
  marketplace || slug

export const pluginInplaceDir = (marketplace: string, slug: string): string =>
  `${SANDBOX_PLUGIN_INPLACE_ROOT}/${marketplace}/plugins/${slug}`

/** The agent finds out the version by listing the folder. */
export const pluginCacheDir = (marketplace: string, slug: string): string =>
  `${SANDBOX_PLUGIN_CACHE_ROOT}/${marketplace}/${slug}/<version>`
