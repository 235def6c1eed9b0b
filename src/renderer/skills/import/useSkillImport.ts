import { ref } from 'vue'
import type { SkillImportResult } from '../../../shared/hostServices'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import { bringToCloud } from '../cloud/bringToCloud'
import { clearCachedSkillPackageUrl } from '../cloud/packageUrls'

export interface ImportedSkill {
  slug: string
  name: string
  cloudUploaded: boolean
}

interface ImportOptions {
  /** Cloud tasks are to have the skill, too. */
  syncToCloud(): boolean
  onInstalled(skill: ImportedSkill): void
  hide(): void
}

const ZIP = /\.zip$/i
const nameOf = (path: string) => path.split(/[\\/]/).findLast(Boolean)?.replace(ZIP, '') ?? ''

const describe = ({ error_code, error }: SkillImportResult): string =>
  error_code === 'missing_skill_md'
    ? t('skills.import.missingSkillMd')
    : error || t('skills.import.failed')

/** Brings a skill from a folder or a zip into the store, one at a time. */
export function useSkillImport({ syncToCloud, onInstalled, hide }: ImportOptions) {
  const stage = ref<'idle' | 'installing' | 'uploading'>('idle')
  const error = ref('')

  async function uploadToCloud(slug: string): Promise<boolean> {
    stage.value = 'uploading'
    return (await bringToCloud(slug)).success
  }

  async function install(path: string): Promise<void> {
    const fallback_name = nameOf(path)
    const source = ZIP.test(path) ? { zip_path: path } : { source_path: path }
    const result = await window.api.installSkillFromZipPath({ ...source, fallback_name })
    const { success, skill_slug: slug = '', skill_name: name = slug || fallback_name } = result
    if (result.error_code === 'already_exists') {
      showToast(t('skills.import.alreadyExists', { name }), 'warning')
      return hide()
    }
    if (!success) return void (error.value = describe(result))
    // It belongs to an earlier skill of this name.
    clearCachedSkillPackageUrl(slug)
    const cloudUploaded = syncToCloud() && (await uploadToCloud(slug))
    onInstalled({ slug, name, cloudUploaded })
    hide()
  }

  async function run(work: () => Promise<void>): Promise<void> {
    if (stage.value !== 'idle') return
    stage.value = 'installing'
    error.value = ''
    try {
      await work()
    } catch (cause) {
      error.value = (cause as Error).message || t('skills.import.failed')
    } finally {
      stage.value = 'idle'
    }
  }

  const installFromPath = (path: string) =>
    run(async () => {
      if (path) await install(path)
      else error.value = t('skills.import.pathUnavailable')
    })

  const pickSource = (mode: 'folder' | 'zip') =>
    run(async () => {
      const {
        canceled,
        error: refusal,
        path,
        hasSkillMd,
      } = await window.api.pickImportSkillSource({
        mode,
      })
      if (canceled) return
      if (refusal) error.value = refusal
      else if (!path) error.value = t('skills.import.pathUnavailable')
      else if (!hasSkillMd) error.value = t('skills.import.missingSkillMd')
      else await install(path)
    })

  return { stage, error, installFromPath, pickSource }
}
