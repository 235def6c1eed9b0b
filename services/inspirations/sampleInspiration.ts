import type { InBoth } from '../experts/sampleExpert'

/** Pictures of one kind, and what two experts have to say about them. */
export interface Series {
  /** The first looks at each picture, the second at its kind. */
  experts: readonly [string, string]
  dimension: InBoth
  advice: InBoth
  exercise: InBoth
  pictures: Array<{ title: InBoth; seen: InBoth; ideas: InBoth[] }>
}
