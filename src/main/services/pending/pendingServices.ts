import type { HostService } from '../ipc/registry'
import { notAvailableText, notAvailableYet } from './notAvailableYet'

/** Result records tell their failure as text; the other members reject the request. */
type Style = 'record' | 'throw'

const PENDING: Record<string, { style: Style; members: string }> = {
  skill: {
    style: 'record',
    members: `listInstalled listDefaultSlugs readSkillMd backfillInstalledAt getLocalDir openFolder
      renameLocal setEnabled listEnabledStates getLocalVersions uninstall listLocalSkillInfos
      updateLocalMeta setPinned markCloudSynced clearCloudSynced setCloudPresence listPinnedSlugs
      scanStraySkills importStraySkills cacheRemoteSlugs installDefaults install installBySlug
      previewMdByUrl saveCreated installFromZipPath pickImportSource selectFile uploadToVambo`,
  },
  task: { style: 'throw', members: 'createDir getDir delete listFiles readFile previewPptx' },
  plan: { style: 'record', members: 'readFile' },
  expert: { style: 'record', members: 'ensureWorkspace copyCreatedSkills' },
  pellory: { style: 'record', members: 'connect disconnect getStatus setEnabled' },
  'prompt-attachment': { style: 'record', members: 'save copyToSessionAttachments uploadToVambo' },
  media: { style: 'record', members: 'uploadPublicFile' },
  course: { style: 'record', members: 'uploadAsset' },
  feedback: { style: 'record', members: 'submitToVambo' },
  taskWorkspace: { style: 'throw', members: 'cleanup attachmentUsage' },
}

const failing = (channel: string, style: Style) => async () => {
  if (style === 'throw') notAvailableYet(channel)
  const text = notAvailableText(channel)
  return { success: false, ok: false, error: text, message: text }
}

/** Services whose time comes later: every member exists and says so. */
export function pendingService(namespace: keyof typeof PENDING): HostService {
  const { style, members } = PENDING[namespace]!
  return Object.fromEntries(
    members.split(/\s+/).map((name) => [name, failing(`${namespace}:${name}`, style)]),
  )
}
