/** The stages of the double diamond, in their order. */
export const STAGE_KEYS = ['discover', 'define', 'develop', 'deliver'] as const

export type StageKey = (typeof STAGE_KEYS)[number]
