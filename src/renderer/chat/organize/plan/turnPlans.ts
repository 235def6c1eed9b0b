import type { ChatTurn } from '../../../conversation/chatTurn'

const PLAN_FILE_RE = /canvas-plan-[^/\\]*\.json$/i
/** Tried only where a word begins: some answers hold very long ones. */
const PLAN_PATH_RE = /(?<![\w./-])[\w./-]*canvas-plan-[\w.-]+\.json/gi

export const isCanvasPlanFile = (path: string): boolean => PLAN_FILE_RE.test(path)

export const planArtifactsOf = ({ artifacts }: ChatTurn): string[] =>
  artifacts.map(({ path }) => path).filter(isCanvasPlanFile)

/** The plan that an answer names last. */
export function planInAnswer({ blocks }: ChatTurn): string | undefined {
  const pathsIn = (text: string) => [...text.matchAll(PLAN_PATH_RE)].map(([path]) => path)
  return blocks
    .flatMap((block) => (block.type === 'text' ? [pathsIn(block.content)] : []))
    .findLast((paths) => paths.length > 0)
    ?.at(-1)
}

/** The last turn that has touched a plan, and is over. */
export function findLastCanvasTurnId(turns: readonly ChatTurn[]): string | null {
  const isOver = ({ status }: ChatTurn) => status !== 'streaming' && status !== 'waiting_user'
  return turns.findLast((turn) => isOver(turn) && planArtifactsOf(turn).length > 0)?.id ?? null
}
