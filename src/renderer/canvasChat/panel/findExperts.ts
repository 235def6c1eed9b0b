/*
 * Keeps the experts whose name, description, field or school contains the keyword, regardless of
 * case; a blank keyword keeps them all.
 */
import type { CanvasExpert } from '../workspace/types'

export function findExperts(experts: CanvasExpert[], keyword: string): CanvasExpert[] {
  const wanted = keyword.trim().toLowerCase()
  return experts.filter(({ name, desc, field, school }) =>
    [name, desc, field, school].some((text) => text.toLowerCase().includes(wanted)),
  )
}
