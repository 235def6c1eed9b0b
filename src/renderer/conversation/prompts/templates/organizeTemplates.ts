/** How an agent is asked to sort a conversation into the plan of a canvas. None may hold an empty line. */
export interface OrganizeTemplates {
  /** All that the user sees; also tells which turns organised a conversation. */
  bubbleText: string
  systemMarker: string
  scopeAll: string
  scopeIncremental: string
  /** Where later runs have failed: follows `scopeIncremental`, and names the plan that the canvas got last. */
  lastRun: string
  incrementalConstraints: string
  noContentStep: string
  noNewContentStep: string
  /** The rules of the plan, for an agent that can't load the skill. */
  fallbackContract: string
  systemInstruction: string
}
