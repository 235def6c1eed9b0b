import { fileNameOf } from '../../../../shared/artifactPaths'
import { wait } from '../../../../shared/wait'
import type { ChatTurn } from '../../../conversation/chatTurn'
import { isLaidOut } from '../canvasMapping'
import type { OrganizeRun } from '../openRuns'
import { buildPathCandidates, collectPlanPaths } from './planPaths'

/** Files appear in a sandbox shortly after the agent has written them. */
const ARTIFACT_READ_RETRY_DELAYS_MS = [300, 700]

/** Some other place may hold the file. */
const EXPECTED_RE =
  /OUTSIDE_CWD|越权|MIME_NOT_ALLOWED|不允许的文件类型|无效的文件路径|NOT_FOUND|ENOENT|no such file|不存在|not found|404/i

export type PlanFile =
  | { status: 'ok'; content: string; path: string }
  | { status: 'not_found' }
  | { status: 'read_error'; message: string }

export interface PlanSource {
  taskId: string
  turns: readonly ChatTurn[]
  /** The turn that was to write the plan. */
  reply: ChatTurn
  run: OrganizeRun
}

/** The plans of some turns that the canvas doesn't have yet. */
export const newPlansOf = (taskId: string, turns: readonly ChatTurn[]): string[] =>
  collectPlanPaths(turns).filter((path) => !isLaidOut(taskId, fileNameOf(path)))

async function readFirst(paths: string[], taskId: string): Promise<PlanFile> {
  let message = ''
  for (const path of paths.flatMap(buildPathCandidates)) {
    try {
      const content = await window.api.sandbox.readFileContent(path, taskId)
      if (content.trim()) return { status: 'ok', content, path }
    } catch (error) {
      const reason = (error as Error).message
      if (!EXPECTED_RE.test(reason)) message = reason
    }
  }
  return message ? { status: 'read_error', message } : { status: 'not_found' }
}

/** Plans of earlier turns come last: one that failed before would else go before one that is late. */
export async function readPlanFile(source: PlanSource): Promise<PlanFile> {
  const { taskId, turns, reply, run } = source
  const { fromIndex, outputPath } = run
  const own = newPlansOf(taskId, [reply])
  const likely = outputPath
    ? [outputPath, ...own.filter((path) => fileNameOf(path) !== fileNameOf(outputPath))]
    : own
  if (likely.length > 0)
    for (const delay of [0, ...ARTIFACT_READ_RETRY_DELAYS_MS]) {
      await wait(delay)
      const file = await readFirst(likely, taskId)
      if (file.status !== 'not_found') return file
    }
  const earlier = turns.slice(fromIndex).filter(({ id }) => id !== reply.id)
  return readFirst(newPlansOf(taskId, earlier), taskId)
}
