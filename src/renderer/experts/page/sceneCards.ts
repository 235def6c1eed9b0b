const covers = import.meta.glob<string>('../pictures/scenes/*.svg', {
  eager: true,
  import: 'default',
  // Shown as they are; what stands in an address may be painted first.
  query: '?url&no-inline',
})

/** Three experts for each theme, by their codes at the backend. */
const SCENES: Array<[key: string, ...codes: string[]]> = [
  ['socialInnovation', 'crvexpert0000101', 'crvexpert0000102', 'crvexpert0000103'],
  ['uxWorkshop', 'crvexpert0000201', 'crvexpert0000202', 'crvexpert0000203'],
  ['aiCoCreation', 'crvexpert0000301', 'crvexpert0000302', 'crvexpert0000303'],
  ['industrialZeroToOne', 'crvexpert0000401', 'crvexpert0000402', 'crvexpert0000403'],
  ['brandVisualDiagnosis', 'crvexpert0000501', 'crvexpert0000502', 'crvexpert0000503'],
  ['urbanRenewal', 'crvexpert0000601', 'crvexpert0000602', 'crvexpert0000603'],
  ['designResearch', 'crvexpert0000701', 'crvexpert0000101', 'crvexpert0000703'],
]

export const SCENE_CARDS = SCENES.map(([key, ...codes]) => ({
  key,
  titleKey: `experts.scenes.${key}.title`,
  subtitleKey: `experts.scenes.${key}.subtitle`,
  cover: covers[`../pictures/scenes/${key}.svg`] ?? '',
  /** A test backend may know them by other codes. */
  experts: codes.map((code) => ({ agent_code: { prod: code, test: code } })),
}))
