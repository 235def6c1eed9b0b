import type { TurnArtifact } from '../../conversation/chatTurn'

/** The files that a turn is known to have made or changed. */
export const changedArtifacts = (artifacts: TurnArtifact[]): TurnArtifact[] =>
  artifacts.filter(
    ({ source, operation }) =>
      source !== 'text-fallback' && operation !== 'view' && operation !== 'delete',
  )
