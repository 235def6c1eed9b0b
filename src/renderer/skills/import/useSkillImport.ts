/*
 * Takes a skill from a chosen path through installation and, if wanted, on to the cloud, while the
 * refs stage and error tell the page how far it is. Both ways in, a given path and the host's
 * dialog, go through one guard that admits a single piece of work and sets stage back to idle at
 * its end. They meet in the install step, which reports the new skill before it hides the dialog.
 * A failed installation leaves its text in error and the dialog open.
 */
import { ref } from 'vue'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import { bringToCloud } from '../cloud/bringToCloud'
import { clearCachedSkillPackageUrl } from '../cloud/packageUrls'
import { describeImportFailure } from './describeImportFailure'

export interface ImportedSkill {
  slug: string
  name: string
  cloudUploaded: boolean
}

export type SourceKind = 'folder' | 'zip'

interface ImportOptions {
  /** Cloud tasks are to have the skill, too. */
  syncToCloud(): boolean
  onInstalled(skill: ImportedSkill): void
  hide(): void
  /** Opens the page's own file dialog. */
  chooseInPage(mode: SourceKind): void
}

const ZIP = /\.zip$/i
/**
 * Skips the empty part behind a trailing separator: '/a/my-skill/' gives 'my-skill', and
 * '/a/b.zip' gives 'b'.
 */
const nameOf = (path: string) => path.split(/[\\/]/).findLast(Boolean)?.replace(ZIP, '') ?? ''

/** Brings a skill from a folder or a zip into the store, one at a time. */
export function useSkillImport({ syncToCloud, onInstalled, hide, chooseInPage }: ImportOptions) {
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
    // Comes before the check of success, so that a skill that is there already closes the dialog
    // with a warning and isn't shown as a failed import.
    if (result.error_code === 'already_exists') {
      showToast(t('skills.import.alreadyExists', { name }), 'warning')
      return hide()
    }
    if (!success) return void (error.value = describeImportFailure(result))
    // It belongs to an earlier skill of this name.
    clearCachedSkillPackageUrl(slug)
    // The skill is installed by now, so an upload that reports failure only makes cloudUploaded
    // false.
    const cloudUploaded = syncToCloud() && (await uploadToCloud(slug))
    onInstalled({ slug, name, cloudUploaded })
    hide()
  }

  async function run(work: () => Promise<void>): Promise<void> {
    // A call during other work is dropped, not queued.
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

  // When the page's own dialog is opened instead, this run ends without waiting for a choice, so
  // stage is idle again and a later installFromPath gets through.
  const pickSource = (mode: SourceKind) =>
    run(async () => {
      const pick = await window.api.pickImportSkillSource({ mode }).catch(() => undefined)
      // Some systems have no file dialog for programs, and the page's own is plainer.
      if (!pick) return chooseInPage(mode)
      const { canceled, error: refusal, path, hasSkillMd } = pick
      if (canceled) return
      if (refusal) error.value = refusal
      else if (!path) error.value = t('skills.import.pathUnavailable')
      else if (!hasSkillMd) error.value = t('skills.import.missingSkillMd')
      else await install(path)
    })

  return { stage, error, installFromPath, pickSource }
}
