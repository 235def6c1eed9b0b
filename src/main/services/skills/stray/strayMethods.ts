import type { SkillService, StraySkillImport } from '../../../../shared/hostServices'
import { OFFICIAL_CATALOG_SLUGS } from '../../../../shared/skills'
import { getInitInstallSlugs } from '../presets/presetSlugs'
import { clearSkillRemoved, getSkillRemovedAt } from '../store/tombstones'
import { importWorkspace } from './importWorkspace'
import { scanWorkspace } from './scanWorkspace'
import type { StrayScan } from './scanWorkspace'
import { resolveStrayWorkspaces } from './workspaces'

const isStraySkillProtected = (slug: string) =>
  OFFICIAL_CATALOG_SLUGS.has(slug) || getInitInstallSlugs().has(slug)

const scansFor = async (taskId?: string): Promise<StrayScan[]> =>
  (await resolveStrayWorkspaces(taskId)).map(({ dir, since }) => ({
    workspaceDir: dir,
    since,
    getRemovedAt: getSkillRemovedAt,
    isProtectedSlug: isStraySkillProtected,
  }))

/** Skills that agents wrote into tasks on this machine. */
export const strayMethods = {
  async scanStraySkills(request) {
    const found = await Promise.all(
      (await scansFor(request?.task_id)).map((scan) => scanWorkspace(scan)),
    )
    return { candidates: found.flat() }
  },

  async importStraySkills(request) {
    const all: StraySkillImport = { imported: [], skipped: [], candidates: [] }
    for (const scan of await scansFor(request?.task_id)) {
      const { imported, skipped, candidates } = await importWorkspace(scan, request?.slugs)
      all.imported.push(...imported)
      all.skipped.push(...skipped)
      all.candidates.push(...candidates)
    }
    all.imported.forEach(clearSkillRemoved)
    return all
  },
} satisfies Partial<SkillService>
