import { fileNameOf } from '../../../../shared/artifactPaths'
import type { ChatTurn } from '../../../conversation/chatTurn'
import { planArtifactsOf, planInAnswer } from './turnPlans'

const stampOf = (path: string) => Number(/canvas-plan-(\d*)/i.exec(fileNameOf(path))?.[1])

/** The plans that turns have touched or name, each by its longest path, the newest first. */
export function collectPlanPaths(turns: readonly ChatTurn[]): string[] {
  const byName = new Map<string, string>()
  const named = turns.flatMap((turn) => planInAnswer(turn) ?? [])
  for (const path of [...turns.flatMap(planArtifactsOf), ...named]) {
    const known = byName.get(fileNameOf(path)) ?? ''
    if (path.length > known.length) byName.set(fileNameOf(path), path)
  }
  return [...byName.values()].toSorted((one, other) => stampOf(other) - stampOf(one))
}

/** Where a file may lie: agents on this machine and in the cloud write paths in their own ways. */
export function buildPathCandidates(path: string): string[] {
  const relative = path.replace(/^\/+/, '')
  const name = fileNameOf(path)
  return [
    ...new Set([
      path,
      relative,
      relative.startsWith('workspace/') ? `/${relative}` : `/workspace/${relative}`,
      `artifacts/${name}`,
      `/workspace/artifacts/${name}`,
    ]),
  ]
}
