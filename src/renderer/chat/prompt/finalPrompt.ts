/** What the agent reads around the user's words; each part may be empty. */
export interface FinalPromptParts {
  skillLock: string
  /** Instructions for finding and checking skills. */
  systemHintBlock: string
  attachmentUrlPrefix: string
  rolePrefix: string
  prompt: string
  inspirationBlock: string
  expertInvoke: string
}

const ORDER = [
  'skillLock',
  'systemHintBlock',
  'attachmentUrlPrefix',
  'rolePrefix',
  'prompt',
  'inspirationBlock',
  'expertInvoke',
] as const

export const composeFinalPrompt = (parts: Partial<FinalPromptParts>): string =>
  ORDER.map((part) => parts[part])
    .filter(Boolean)
    .join('\n\n')
