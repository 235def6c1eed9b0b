const SANDBOX_SKILL_ROOT = '/root/.spindrel/skills'
const SKILL_CHECK_MAX_DEPTH = 1
const SANDBOX_SKILL_SCAN_MAX_DEPTH = 3

/** Folders in the sandbox may be spelled differently from the slug; this is what they share. */
export const normalizeSandboxSlug = (name: string): string =>
  name.toLowerCase().replace(/[\s_.-]/g, '')

/**
 * The names of the sandbox's skill folders by what they share with their slugs. Undefined when nothing
 * is found, since that can't be told from a sandbox that doesn't answer yet.
 */
export async function listSandboxSkillDirs(
  sessionKey: string,
): Promise<Map<string, string> | undefined> {
  if (!sessionKey) return undefined
  try {
    const files = await window.api.sandbox.listSandboxFiles({
      dirPath: SANDBOX_SKILL_ROOT,
      sessionKey,
      maxDepth: SANDBOX_SKILL_SCAN_MAX_DEPTH,
      throwOnNotReady: true,
    })
    const folders = new Map<string, string>()
    for (const { path } of files) {
      if (!path.startsWith(`${SANDBOX_SKILL_ROOT}/`)) continue
      const name = path.slice(SANDBOX_SKILL_ROOT.length + 1).split('/')[0]!
      const key = normalizeSandboxSlug(name)
      if (key && !folders.has(key)) folders.set(key, name)
    }
    if (folders.size > 0) return folders
    console.warn('[skillPresence] 沙箱技能目录扫不到任何条目，本次不做云端可用性判定')
  } catch (error) {
    console.warn('[skillPresence] 扫描沙箱技能目录失败，跳过云端可用性核对', error)
  }
  return undefined
}

export async function isSkillDirInSandbox(slug: string, sessionKey: string): Promise<boolean> {
  const dirPath = `${SANDBOX_SKILL_ROOT}/${slug}`
  const files = await window.api.sandbox
    .listSandboxFiles({ dirPath, sessionKey, maxDepth: SKILL_CHECK_MAX_DEPTH })
    .catch(() => [])
  if (files.length > 0) return true
  const folders = await listSandboxSkillDirs(sessionKey)
  return folders?.has(normalizeSandboxSlug(slug)) ?? false
}
