/*
 * Filters experts in memory by a case-insensitive part of a word, treating the names of all three
 * kinds of tags like the name and the description.
 */
import type { Expert } from './expert'

export const tagsOf = ({ fieldTags, majorTags, identityTags }: Expert): string[] =>
  [...fieldTags, ...majorTags, ...identityTags].map(({ name }) => name)

/** Finds a word in names, descriptions and tags. */
export function searchExperts(experts: Expert[], keyword: string): Expert[] {
  const wanted = keyword.trim().toLowerCase()
  // A blank keyword gives back the very array passed in, not a copy, so callers mustn't change the
  // result in place.
  if (!wanted) return experts
  return experts.filter((expert) =>
    [expert.name, expert.description, ...tagsOf(expert)].some((text) =>
      text.toLowerCase().includes(wanted),
    ),
  )
}
