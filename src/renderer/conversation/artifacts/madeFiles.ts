import type { TurnArtifact } from '../chatTurn'

export const isMade = ({ source, operation }: TurnArtifact): boolean =>
  source !== 'text-fallback' && operation !== 'view' && operation !== 'delete'

/** The files that a turn is known to have made or changed: all that cards, lists and copies show of it. */
export const madeFiles = <Artifact extends TurnArtifact>(artifacts: Artifact[]): Artifact[] =>
  artifacts.filter(isMade)
