import { normalizeArtifactPath } from './artifactPath'

/** A listing of a workspace ends here. */
export const CLOUD_LISTING_MAX_FILES = 3_000
export const LOCAL_LISTING_MAX_FILES = 2_000

/** Levels of folders that a listing reads, the workspace itself included. */
export const LISTING_MAX_DEPTH = 6

const ENVIRONMENT_MARK = 'pyvenv.cfg'
const ENVIRONMENT_PARTS = new Set(
  `${ENVIRONMENT_MARK} bin include lib lib64 share Include Lib Scripts`.split(' '),
)

/**
 * What a folder holds beside a Python environment, which has thousands of files and none of the task's
 * output. One may have been made in the midst of the work.
 */
export const withoutEnvironment = <Entry extends { name: string }>(entries: Entry[]): Entry[] =>
  entries.some(({ name }) => name === ENVIRONMENT_MARK)
    ? entries.filter(({ name }) => !ENVIRONMENT_PARTS.has(name))
    : entries

/** Tool and package folders: large, and none of the task's output. */
export const LOCAL_UNLISTED_FOLDERS: ReadonlySet<string> = new Set(
  `node_modules miniconda miniconda3 anaconda anaconda3 .git .cache .npm .nvm .pyenv .rustup .cargo
  .gradle .m2 .sdkman .dotnet .flutter .conda .config .local .oh-my-zsh .bashrc.d .zshrc.d
  .gp_pyenv.d .pm2 .u2net .ssh .spindrel-origin`.split(/\s+/),
)

/** On the user's machine `local-project` is a folder like any other. */
export const CLOUD_UNLISTED_FOLDERS: ReadonlySet<string> = new Set([
  ...LOCAL_UNLISTED_FOLDERS,
  'local-project',
])

/** At the top of a workspace: what the user sent, and what the agent keeps for itself. */
const isUnlistedAtTop = (folder: string) =>
  folder === 'attachments' || folder.startsWith('.spindrel')

const foldersOf = (path: string) => normalizeArtifactPath(path).split('/').slice(0, -1)

/** Levels that a listing has read to their end: near files come first, and a full one stops anywhere. */
function levelsRead(files: readonly { path: string }[], isLocal: boolean): number {
  const isFull = files.length >= (isLocal ? LOCAL_LISTING_MAX_FILES : CLOUD_LISTING_MAX_FILES)
  return isFull ? foldersOf(files.at(-1)!.path).length : LISTING_MAX_DEPTH
}

/**
 * Whether a file is gone when a listing doesn't name it.
 * @param files what the listing names, in its order
 * @param isLocal whether it is of a task on this machine
 */
export function isCoveredByListing(
  path: string,
  files: readonly { path: string }[],
  isLocal: boolean,
): boolean {
  const unlisted = isLocal ? LOCAL_UNLISTED_FOLDERS : CLOUD_UNLISTED_FOLDERS
  const folders = foldersOf(path)
  return (
    folders.length < levelsRead(files, isLocal) &&
    !folders.some((folder) => unlisted.has(folder)) &&
    !isUnlistedAtTop(folders[0] ?? '')
  )
}
