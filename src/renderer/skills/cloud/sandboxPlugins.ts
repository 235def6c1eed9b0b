/**
 * Looks for a plug-in's folder by listing files under two possible paths, and separately remembers
 * which plug-ins were confirmed in which sandbox. The check neither reads nor fills that memory,
 * so marking and asking are up to the caller.
 */
const SANDBOX_PLUGIN_INPLACE_PREFIX = '/root/.spindrel/local_plugins'
const PLUGIN_CHECK_MAX_DEPTH = 2
const SANDBOX_PLUGIN_CACHE_PREFIX = '/root/.spindrel/plugins/cache'
const PLUGIN_CACHE_CHECK_MAX_DEPTH = 3

/** Whether an expert's plug-in lies in the sandbox, at either of the places where it may. */
export async function isPluginDirInSandbox(
  slug: string,
  sessionKey: string | undefined,
  marketplace = '',
): Promise<boolean> {
  if (!slug) return false
  // Without a marketplace the slug fills both parts: 'a' is looked for in
  // `local_plugins/a/plugins/a` and `cache/a/a`.
  const folder = marketplace || slug
  const places = [
    {
      dirPath: `${SANDBOX_PLUGIN_INPLACE_PREFIX}/${folder}/plugins/${slug}`,
      maxDepth: PLUGIN_CHECK_MAX_DEPTH,
    },
    {
      dirPath: `${SANDBOX_PLUGIN_CACHE_PREFIX}/${folder}/${slug}`,
      maxDepth: PLUGIN_CACHE_CHECK_MAX_DEPTH,
    },
  ]
  // A listing that fails counts as empty, so the other place can still prove the plug-in is there.
  const found = await Promise.all(
    places.map((place) =>
      window.api.sandbox.listSandboxFiles({ ...place, sessionKey }).catch(() => []),
    ),
  )
  return found.some((files) => files.length > 0)
}

/** Plug-ins whose folders were seen, by sandbox and slug. */
const confirmed = new Set<string>()
const keyOf = (sandboxId: string, slug: string) => `${sandboxId}::${slug}`

export const isPluginLandingConfirmed = (sandboxId: string, slug: string): boolean =>
  confirmed.has(keyOf(sandboxId, slug))

export function markPluginLandingConfirmed(sandboxId: string, slug: string): void {
  if (sandboxId && slug) confirmed.add(keyOf(sandboxId, slug))
}

export const clearConfirmedPluginLandings = (): void => confirmed.clear()
