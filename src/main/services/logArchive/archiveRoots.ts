/*
 * Lists the folders that an archive draws from and the name each gets inside it. The app's own log
 * folder comes first, then the extra folders, then the runtime's, so the runtime's files get what
 * the budget has left. An extra folder equal to the log folder is dropped, as its files would
 * otherwise be taken twice.
 */
import path from 'node:path'
import { homeFolders } from '../home/homeFolders'
import type { LogArchiveConfig } from './config'
import type { LogArchiveRoot } from './collectLogFiles'

const MIB = 1024 * 1024

/** What the local runtime leaves in its home. */
const runtimeRoots = (home: string): LogArchiveRoot[] => [
  { absDir: path.join(home, 'logs'), zipPrefix: 'zuv-logs' },
  {
    absDir: path.join(home, 'sessions'),
    zipPrefix: 'zuv-sessions',
    extensions: ['.jsonl.zstd', '.jsonl', '.json'],
    maxDepth: 3,
    maxFileBytes: 30 * MIB,
  },
  {
    absDir: path.join(home, 'storages', 'session_projcache', 'sessions'),
    zipPrefix: 'zuv-projcache',
    extensions: ['.json'],
    maxFileBytes: 2 * MIB,
  },
]

/** The order decides which files get the total budget first. */
export const archiveRoots = ({ logDir, extraLogDirs }: LogArchiveConfig): LogArchiveRoot[] => [
  { absDir: logDir, zipPrefix: 'logs' },
  ...extraLogDirs
    .filter((folder) => folder && folder !== logDir)
    .map((absDir) => ({ absDir, zipPrefix: 'dev-logs' })),
  ...runtimeRoots(homeFolders.appData()),
]
