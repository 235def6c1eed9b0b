/*
 * Serves the featured experts from a bundled list: their codes in the order of the JSON, and a
 * full profile for one code, with its works turned into projects whose covers are picture
 * addresses.
 */
import type { ExpertShowcase } from '../catalogue/expert'
import expertsJson from './experts.json'

const pictures = import.meta.glob<string>('../pictures/works/*.png', {
  eager: true,
  import: 'default',
  query: '?url',
})

/**
 * The glob's keys are the paths as written above. A stem without a picture gives an empty address,
 * and profileTexts leaves such works out.
 */
const resolveCover = (stem: string): string => pictures[`../pictures/works/${stem}.png`] ?? ''

/** In the order in which they are shown. */
export const FEATURED_EXPERT_AGENT_CODES = expertsJson.map(({ agent_code }) => agent_code)

/** The full profile, which only featured experts have. */
export function getLocalExpertDetail(agentCode: string): ExpertShowcase | null {
  const record = expertsJson.find(({ agent_code }) => agent_code === agentCode)
  if (!record) return null
  const { title, titleEn, subtitle, subtitleEn, website, bio, bioEn, works } = record
  const projects = works.map(({ desc, descEn, cover, ...names }) => ({
    ...names,
    subtitle: desc,
    subtitleEn: descEn,
    cover: resolveCover(cover),
  }))
  return { title, titleEn, subtitle, subtitleEn, website, bio, bioEn, projects }
}
