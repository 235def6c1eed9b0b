/*
 * Holds the market's skills as data, and answers two questions about them. A lookup by slug finds
 * any entry, with the files that make up its package. The listing is narrower: it joins entries to
 * the built-in catalogue, which supplies the Chinese text and the category, and shows only those
 * that are in the catalogue and have an English text. So a skill such as skill-creator can be
 * delivered without being listed.
 */
import { findSkillBySlug } from '../../src/shared/skills'
import { brewStudio } from './skills/brewStudio'
import { dianmaChengjin } from './skills/dianmaChengjin'
import { fashionConsultant } from './skills/fashionConsultant'
import { ideaSalon, ideaSalonRoles } from './skills/ideaSalon'
import { inspirationCapture } from './skills/inspirationCapture'
import { inspirationPocket } from './skills/inspirationPocket'
import { researchCanvas } from './skills/researchCanvas'
import { skillCreator } from './skills/skillCreator'
import { skillScanner } from './skills/skillScanner'
import { storylens } from './skills/storylens'
import { thinkTankies } from './skills/thinkTankies'

/**
 * Text by its path within the package; a path such as 'references/roles.md' puts the file into a
 * subfolder.
 */
export type SkillFiles = Record<string, string>

export interface MarketSkill {
  /**
   * Joins the entry to the built-in catalogue and names its package in addresses, so a change here
   * must be made in the catalogue too.
   */
  slug: string
  files: SkillFiles
  /** Every user gets it. */
  isPreset?: boolean
  /** For readers of English; the catalogue has the Chinese. Absent: the market doesn't list it. */
  english?: { name: string; description: string }
}

/**
 * One version for the whole market; it is sent along with each package address.
 */
export const MARKET_VERSION = '1.0.0'

/** Everything that can be had, in the order in which the market lists it. */
export const MARKET_SKILLS: MarketSkill[] = [
  { slug: 'skill-creator', files: { 'SKILL.md': skillCreator }, isPreset: true },
  { slug: 'skelder-skill-scanner', files: { 'SKILL.md': skillScanner }, isPreset: true },
  { slug: 'crv-research-canvas', files: researchCanvas, isPreset: true },
  {
    slug: 'inspiration-pocket',
    files: { 'SKILL.md': inspirationPocket },
    isPreset: true,
    english: {
      name: 'dido',
      description:
        'Reviews a piece of design from several sides, and keeps its clever ideas as cards.',
    },
  },
  {
    slug: 'crv-brew-studio-skill',
    files: { 'SKILL.md': brewStudio },
    english: {
      name: 'CRV Brew Studio',
      description: 'Turns design methods into canvases that a group of students fills in together.',
    },
  },
  {
    slug: 'idea-salon',
    files: { 'SKILL.md': ideaSalon, 'references/roles.md': ideaSalonRoles },
    isPreset: true,
    english: {
      name: 'Idea Salon',
      description: 'A round table of very different people who find, attack and sort ideas.',
    },
  },
  {
    slug: 'storylens',
    files: { 'SKILL.md': storylens },
    english: {
      name: 'StoryLens',
      description: 'Makes a storyboard of a script, with a picture description for every shot.',
    },
  },
  {
    slug: 'think-tankies-facilitator',
    files: { 'SKILL.md': thinkTankies },
    english: {
      name: 'Think-Tankies Facilitator',
      description: 'Finds what a team really disagrees about, and leads it to a decision.',
    },
  },
  {
    slug: 'fashion-design-consultant',
    files: { 'SKILL.md': fashionConsultant },
    english: {
      name: 'Inspired Wardrobe',
      description: 'A personal style guide: colours, basics and outfits for every occasion.',
    },
  },
  {
    slug: 'inspiration-capture',
    files: { 'SKILL.md': inspirationCapture },
    english: {
      name: 'Personal Style Trainer',
      description: 'Finds what your favourite things have in common, and makes design rules of it.',
    },
  },
  {
    slug: 'dianma-chengjin',
    files: { 'SKILL.md': dianmaChengjin },
    english: {
      name: 'Into Design',
      description: 'Plans a change of career into design, with portfolio and curriculum vitae.',
    },
  },
]

/**
 * Answers undefined for an unknown slug. It is also passed straight to filter, which hands over an
 * index as second argument, so an optional second parameter here would be filled by accident.
 */
export const findMarketSkill = (slug: string): MarketSkill | undefined =>
  MARKET_SKILLS.find((skill) => skill.slug === slug)

export interface ListedSkill {
  /**
   * Place in MARKET_SKILLS, counted from 1 and including entries that aren't listed. Three
   * unlisted ones come first, so inspiration-pocket has 4. Moving an entry changes the ids.
   */
  id: number
  slug: string
  name: string
  description: string
  /** Of the category in the built-in catalogue. */
  category: string
}

/** What the market shows in a language. */
export const listMarket = (language: string): ListedSkill[] =>
  MARKET_SKILLS.flatMap(({ slug, english }, index) => {
    const item = findSkillBySlug(slug)
    // An entry without English is left out in Chinese as well, so both languages show the same
    // skills under the same ids.
    if (!item || !english) return []
    // Only the exact 'en-US' gives English; 'en' or a missing language gives the catalogue's text.
    const { name, description } = language === 'en-US' ? english : item
    return { id: index + 1, slug, name, description, category: item.category }
  })
