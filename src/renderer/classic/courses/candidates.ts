import { fileNameOf } from '../../../shared/artifactPaths'
import type { TaskTreeNode } from '../../../shared/hostServices'
import { taskFiles } from './files/taskFiles'
import type { CourseKind } from './syncState'

export interface CourseScanCandidate {
  path: string
  mtime: number
  kind: CourseKind
}

const IGNORED_FOLDERS = ['/.spindrel/', '/.corvale/', '/node_modules/']
const IGNORED_ENDS = ['package.json', 'tsconfig.json', '.meta.json', '.qf_install.json']

const normalize = (filePath: string) => filePath.toLowerCase().replaceAll('\\', '/')

const isIgnored = (path: string) => IGNORED_FOLDERS.some((folder) => path.includes(folder))

/** Whether it really is a course is seen by its content; this spares reading what the pipeline leaves. */
export function isCourseJsonCandidate(filePath: string): boolean {
  const path = normalize(filePath || '')
  return (
    path.endsWith('.json') &&
    !isIgnored(path) &&
    !IGNORED_ENDS.some((end) => path.endsWith(end)) &&
    !/(^|\/)stage\d+-[^/]*$/.test(path) &&
    !path.includes('/.pipeline/')
  )
}

export function isCourseHtmlCandidate(filePath: string): boolean {
  const path = normalize(filePath || '')
  return path.endsWith('-course.html') && !isIgnored(path)
}

/** Of the hidden folders only the one in which the course pipeline writes its runs. */
export const isAllowedDir = (name: string) => !name.startsWith('.') || name === '.runs'

/** Files that are named after courses first, pages last. */
function groupOf({ kind, path }: CourseScanCandidate): number {
  if (kind === 'html') return 2
  return fileNameOf(path).toLowerCase().includes('course') ? 0 : 1
}

/** What may be a course, in the order in which it is tried: in each group the newest first. */
export function findCandidates(tree: TaskTreeNode[], sinceMs: number): CourseScanCandidate[] {
  const candidates = taskFiles(tree, isAllowedDir)
    .filter(({ mtime }) => !(sinceMs > 0 && mtime < sinceMs))
    .flatMap(({ path, mtime }): CourseScanCandidate[] => {
      if (path.endsWith('.json') && isCourseJsonCandidate(path))
        return [{ path, mtime, kind: 'json' }]
      return isCourseHtmlCandidate(path) ? [{ path, mtime, kind: 'html' }] : []
    })
  return candidates.sort(
    (one, other) =>
      groupOf(one) - groupOf(other) ||
      other.mtime - one.mtime ||
      other.path.localeCompare(one.path),
  )
}
