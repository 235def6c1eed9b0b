/*
 * Gathers the experts of the separate fields into one flat list, each with its field attached.
 * Their order there gives the ids and faces that the routes use, so a newcomer in an early field
 * shifts those after it.
 */
import { aiCreation } from './people/aiCreation'
import { brand } from './people/brand'
import { industrial } from './people/industrial'
import { interaction } from './people/interaction'
import { research } from './people/research'
import { socialInnovation } from './people/socialInnovation'
import { teaching } from './people/teaching'
import { urban } from './people/urban'
import type { InBoth, SampleExpert } from './sampleExpert'

export interface Field {
  /**
   * Also picks the colours in drawAvatar, which counts from 1.
   */
  id: number
  name: InBoth
  isHot?: boolean
  experts: SampleExpert[]
}

export const FIELDS: Field[] = [
  { id: 1, name: ['社会创新', 'Social innovation'], experts: socialInnovation },
  { id: 2, name: ['交互体验', 'Interaction'], isHot: true, experts: interaction },
  { id: 3, name: ['AI 创作', 'AI creation'], isHot: true, experts: aiCreation },
  { id: 4, name: ['工业设计', 'Industrial design'], experts: industrial },
  { id: 5, name: ['品牌视觉', 'Brand and visuals'], experts: brand },
  { id: 6, name: ['城市更新', 'Urban renewal'], experts: urban },
  { id: 7, name: ['设计研究', 'Design research'], experts: research },
  { id: 8, name: ['设计教育', 'Design teaching'], isHot: true, experts: teaching },
]

/**
 * The rest pattern leaves experts out of the attached field; otherwise each entry would carry its
 * colleagues along.
 */
export const EXPERTS = FIELDS.flatMap(({ experts, ...field }) =>
  experts.map((expert) => ({ ...expert, field })),
)

export type ListedExpert = (typeof EXPERTS)[number]

/**
 * Returns the first match, so slugs must be unique across fields.
 */
export const findExpertPackage = (slug: string): ListedExpert | undefined =>
  EXPERTS.find((expert) => expert.slug === slug)
