/*
 * Puts groups of methods and single functions together into one object, which `satisfies` checks
 * against the shared interface while keeping its own exact type. Where two spreads share a name,
 * the later one wins. The two methods written out here only adapt a function to the page: one
 * doesn't wait for it, the other turns its exception into an answer.
 */
import type { SkillService } from '../../../shared/hostServices'
import { homeFolders } from '../home/homeFolders'
import { hostLog } from '../log/hostLog'
import { writeCachedSlugs } from './catalogCache'
import { install } from './install/install'
import { installBySlug } from './install/installBySlug'
import { previewMdByUrl } from './install/previewMd'
import { installFromZipPath, saveCreated } from './localImport/importSource'
import { pickImportSource } from './localImport/pickImportSource'
import { selectFile } from './localImport/selectFile'
import { refuse } from './methods/answers'
import { folderMethods } from './methods/folderMethods'
import { listMethods } from './methods/listMethods'
import { markMethods } from './methods/markMethods'
import { installDefaultSkills } from './presets/installDefaultSkills'
import { strayMethods } from './stray/strayMethods'

/** The page's one door to the skills on this machine. */
export const skillService = {
  ...listMethods,
  ...folderMethods,
  ...markMethods,
  ...strayMethods,
  install,
  installBySlug,
  previewMdByUrl,
  saveCreated,
  installFromZipPath,
  pickImportSource,
  selectFile,

  // Resolves once the installation has been started, so the caller learns nothing here of its end
  // or result.
  async installDefaults(token) {
    void installDefaultSkills(token)
  },

  // A failed write comes back as a refusal with the error's message, not as a rejected promise.
  async cacheRemoteSlugs(request) {
    try {
      const count = writeCachedSlugs(homeFolders.appData(), request?.slugs)
      return { success: true, count }
    } catch (error) {
      const { message } = error as Error
      hostLog.warn('[skillService] 写入技能目录缓存失败:', message)
      return refuse(message)
    }
  },
} satisfies SkillService
