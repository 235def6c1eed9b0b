export const SCAFFOLD_TYPE_DOUBLE_DIAMOND = 'double_diamond'
const STAGE_SEPARATOR = ':'

export interface Stage {
  stage_key: string
  /** From 1; 0 for a stage that the program doesn't know. */
  index: number
  label_zh: string
  label_en: string
  nature: '发散' | '收敛'
}

export const DOUBLE_DIAMOND_STAGES: readonly Stage[] = [
  { stage_key: 'discover', index: 1, label_zh: '发现', label_en: 'Discover', nature: '发散' },
  { stage_key: 'define', index: 2, label_zh: '定义', label_en: 'Define', nature: '收敛' },
  { stage_key: 'develop', index: 3, label_zh: '发展', label_en: 'Develop', nature: '发散' },
  { stage_key: 'deliver', index: 4, label_zh: '交付', label_en: 'Deliver', nature: '收敛' },
]

/** By which a card names its stage: "double_diamond:discover". */
export const buildStageValue = (scaffoldType: string, stageKey: string): string =>
  scaffoldType + STAGE_SEPARATOR + stageKey

/** The stage that a key or a stage value names. */
export const findStage = (named = ''): Stage | undefined =>
  DOUBLE_DIAMOND_STAGES.find(({ stage_key }) => stage_key === named.split(STAGE_SEPARATOR).at(-1)!)
