/*
 * Uploads the folder of a local skill as a zip and yields its address, or a translated reason why
 * that failed. An address still held in the page's cache is returned at once; otherwise the local
 * folder and the sign-in token are needed before the upload starts.
 */
import { useUserStore } from '../../account/useUserStore'
import { t } from '../../i18n'
import { describeNetworkFailure } from '../describeNetworkFailure'
import { getCachedSkillPackageUrl, rememberSkillPackageUrl } from './packageUrls'

export type PackageUpload = { ok: true; url: string } | { ok: false; error: string }

const refuse = (reason: string): PackageUpload => ({
  ok: false,
  error: t(`skills.upload.${reason}`),
})

async function upload(slug: string): Promise<PackageUpload> {
  const localPath = await window.api.getSkillLocalDir(slug)
  if (!localPath) return refuse('noFolder')
  const { token: authToken } = useUserStore()
  if (!authToken) return refuse('signedOut')
  const { success, url, error } = await window.api.uploadSkillToVambo({
    localPath,
    isFolder: true,
    fileName: `${slug}.zip`,
    authToken,
  })
  // A success without an address is a failure too, since there would be nothing to fetch.
  if (!success || !url)
    return error ? { ok: false, error: describeNetworkFailure(error) ?? error } : refuse('failed')
  // Failures are not remembered, so the next call tries the upload again.
  rememberSkillPackageUrl(slug, url)
  return { ok: true, url }
}

/** Puts a skill that only this machine has where the cloud sandbox can fetch it. */
export async function uploadLocalSkillPackage(slug: string): Promise<PackageUpload> {
  const url = getCachedSkillPackageUrl(slug)
  if (url) return { ok: true, url }
  try {
    return await upload(slug)
  } catch (error) {
    console.warn('[skillUpload] 上传技能包失败', error)
    return refuse('failed')
  }
}
