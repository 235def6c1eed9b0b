import type { Outcome } from './outcome'
import type { UploadResult } from './uploads'

/** What changes a skill answers this; `error` is a text for the user. */
export type SkillOpResult = Outcome

/** An installed skill as lists show it. Times are milliseconds, and 0 means never. */
export interface LocalSkillInfo {
  /** The slug. */
  skill_name: string
  /** What the user reads. */
  name_cn: string
  description: string
  icon?: string
  category?: string
  version?: string
  has_persona?: true
  /** How it arrived, such as "preset", "url" or "import". */
  source?: string
  installed_at?: number
  pinned?: true
  cloud_synced_at?: number
  cloud_removed_at?: number
  cloud_seen_at?: number
  /** An official skill that the user has changed. */
  user_modified?: true
}

export interface LocalSkillVersion {
  version: string
  package_url: string
  installed_at: number
  source: string
}

export interface SkillText extends Outcome {
  content: string
}

export interface InstallRequest {
  skill_slug: string
  package_url: string
  version?: string
  name?: string
  description?: string
  icon?: string
  category?: string
}

export type InstallFailure =
  | 'invalid_slug'
  | 'unauthorized'
  | 'not_supported'
  | 'network'
  | 'not_found'
  | 'invalid_package'
  | 'install_failed'

export interface InstallBySlugResult extends Outcome {
  /** Nothing was to be done. */
  skipped?: boolean
  reason?: InstallFailure | 'already_installed'
}

export type ImportFailure =
  | 'invalid_params'
  | 'not_found'
  | 'stat_failed'
  | 'unsupported_format'
  | 'missing_skill_md'
  | 'invalid_slug'
  | 'already_exists'
  | 'missing_skill_md_after_install'
  | 'install_exception'

export interface SkillImportRequest {
  /** A zip or a folder. */
  source_path?: string
  /** The older name of the same. */
  zip_path?: string
  /** Names the skill when its own text doesn't. */
  fallback_name?: string
}

export interface SkillImportResult extends Outcome {
  error_code?: ImportFailure
  skill_slug?: string
  skill_name?: string
}

export interface ImportSourcePick {
  canceled: boolean
  path?: string
  name?: string
  isDirectory?: boolean
  hasSkillMd?: boolean
  nameCn?: string
  size?: number
  error?: string
}

/** What the front matter of a `SKILL.md` tells. */
export interface SkillMdFields {
  skillSlug?: string
  skillNameCn?: string
  skillDescription?: string
  skillCategory?: string
  skillVersion?: string
}

/** Path and name are empty after a cancel. */
export interface SkillFileSelection extends SkillMdFields {
  path: string
  name: string
  hasSkillMd?: boolean
}

/** A skill that an agent wrote into a task's folder. */
export interface StraySkillCandidate {
  slug: string
  name?: string
  dir: string
  relativeDir: string
  bytes: number
}

export interface StraySkillSkip {
  slug: string
  reason: 'exists' | 'invalid' | 'failed'
  detail?: string
}

export interface StraySkillImport {
  imported: string[]
  skipped: StraySkillSkip[]
  candidates: StraySkillCandidate[]
}

/** The skills on this machine. No method rejects: failures are told in the answer. */
export interface SkillService {
  listInstalled: () => Promise<string[]>
  /** The presets of the signed-in user. */
  listDefaultSlugs: () => Promise<string[]>
  readSkillMd: (slug: string) => Promise<SkillText>
  backfillInstalledAt: (request: {
    skill_slug: string
    installed_at: number
  }) => Promise<SkillOpResult>
  getLocalDir: (slug: string) => Promise<string | null>
  openFolder: (slug: string) => Promise<SkillOpResult>
  renameLocal: (request: { old_slug: string; new_slug: string }) => Promise<SkillOpResult>
  setEnabled: (request: { skill_slug: string; enabled: boolean }) => Promise<SkillOpResult>
  listEnabledStates: () => Promise<Record<string, boolean>>
  getLocalVersions: () => Promise<Record<string, LocalSkillVersion>>
  uninstall: (slug: string) => Promise<SkillOpResult>
  listLocalSkillInfos: () => Promise<Record<string, LocalSkillInfo>>
  updateLocalMeta: (request: {
    skill_slug: string
    name_cn?: string
    description?: string
    category?: string
    version?: string
  }) => Promise<SkillOpResult>
  setPinned: (request: { skill_slug: string; pinned: boolean }) => Promise<SkillOpResult>
  markCloudSynced: (request: { skill_slug: string }) => Promise<SkillOpResult>
  clearCloudSynced: (request: { skill_slug: string }) => Promise<SkillOpResult>
  setCloudPresence: (request: { skill_slug: string; present: boolean }) => Promise<SkillOpResult>
  /** Pins of skills that aren't installed; the others are told by `listLocalSkillInfos`. */
  listPinnedSlugs: () => Promise<{ success: true; pinned: string[] }>
  scanStraySkills: (request?: {
    task_id?: string
  }) => Promise<{ candidates: StraySkillCandidate[] }>
  importStraySkills: (request?: { task_id?: string; slugs?: string[] }) => Promise<StraySkillImport>
  /** Tells the agent runtime which skills the market has. */
  cacheRemoteSlugs: (request: { slugs: string[] }) => Promise<SkillOpResult & { count?: number }>
  /** Answers at once; the page hears "skill:defaults-installed" when something was installed. */
  installDefaults: (token: string) => Promise<void>
  install: (request: InstallRequest) => Promise<SkillOpResult>
  installBySlug: (request: { skill_slug: string; token?: string }) => Promise<InstallBySlugResult>
  previewMdByUrl: (request: { skill_slug: string; package_url: string }) => Promise<SkillText>
  saveCreated: (request: { skill_slug: string; local_path: string }) => Promise<SkillOpResult>
  installFromZipPath: (request: SkillImportRequest) => Promise<SkillImportResult>
  pickImportSource: (request?: { mode?: 'folder' | 'zip' | 'any' }) => Promise<ImportSourcePick>
  selectFile: (request: { type: string }) => Promise<SkillFileSelection>
  uploadToVambo: (request: {
    localPath: string
    authToken: string
    isFolder?: boolean
    fileName?: string
  }) => Promise<UploadResult>
}
