/*
 * Holds the English pieces of the request that has an agent turn a conversation into a canvas plan
 * file. `systemInstruction` is the frame, and the other texts fit its slots: a marker, a scope, a
 * step for the case without content, rules for an incremental run and a condensed contract in case
 * the skill fails to load. The agent reports briefly in the chat and writes the plan to a file, so
 * the wording must keep those two outputs apart.
 */
import type { OrganizeTemplates } from '../organizeTemplates'

/**
 * Kept on one line because it is quoted inside backticks in both no-content steps. The status
 * `empty` sets it apart from a plan with content, which carries `success`.
 */
const emptyPlan = '{"fileName":"Early research canvas","generationStatus":"empty","modules":[]}'

/**
 * The pieces depend on each other's punctuation. `systemMarker` leaves its bracket open, and
 * `systemInstruction` closes it after its own clause. The scope texts have no final full stop,
 * since the frame adds one, and `lastRun` opens with a semicolon to continue `scopeIncremental`.
 * Both no-content steps begin with a line break and the number 4, so they follow step 3 directly,
 * and leaving them out leaves no gap. `incrementalConstraints` has no such break of its own.
 */
export const organize: OrganizeTemplates = {
  bubbleText: 'Please organize this conversation into a canvas',
  systemMarker: '[System note - hidden from user',
  scopeAll: 'organize all conversation content in this session',
  scopeIncremental:
    'organize only the conversation content added since the last organize run, and do not re-organize anything already organized',
  lastRun:
    '; the last organize run is the one that wrote `{{lastPlan}}`: what later runs wrote or were to write never reached the canvas, and is still to be organized',
  incrementalConstraints: `Constraints of an incremental organize run (whatever is output again appears on the canvas twice):
a. Output only information from the conversation added since the last run; what was organized before is on the canvas already.
b. In a module with old and new cards, output only the new cards.
c. Leave a module without new content out of \`modules\` entirely; never output an empty module.
d. Reworded or paraphrased content is not new content.
e. Write the new output file of this run, and never rewrite an existing \`canvas-plan-*.json\`: these hold what is on the canvas already, and are for reading only.`,
  noContentStep: `
4. When the conversation holds nothing to organize, still write the output file of this run, with exactly \`${emptyPlan}\`, tell the user in the chat that there is nothing to organize, and never invent or fill up modules.`,
  noNewContentStep: `
4. When there is no new content since the last run, still write the output file of this run, with exactly \`${emptyPlan}\`, tell the user in the chat that there is nothing new, and do not reuse or rewrite the old file.`,
  fallbackContract: `When the skill fails to load, follow these condensed rules:
- Organize only what occurs in the conversation. Module keys are only \`background\`, \`research\`, \`people\`, \`scenarios\`, \`problems\`, \`inspirations\` and \`strategies\`; any module with real information yields cards, and all seven are never required.
- Structure: \`{"fileName":"Project name · early research canvas","modules":[{"key","title","cards":[{"id","heading","body"}],"images":[{"id","url","note":{"id","heading","body"}}],"edges":[{"from","to","type"}]}]}\`.
- \`images\` stand only in the \`inspirations\` module. Each \`url\` is that of a picture really present in the conversation, sent by the user or generated; never invent one.
- \`from\` and \`to\` of an edge are ids of the same module, and \`type\` is only \`sequence\`, \`cause\`, \`composition\` or \`inspiration\`. Each source image of the \`inspirations\` module gets one edge of type \`inspiration\` to its paired note.
- Deduplicate by independent semantic units before you decide on the number of cards. \`heading\` has at most 18 characters (about 6 words), \`body\` at most 120 characters (about 40 words).
- Write a newly created \`canvas-plan-<new timestamp>.json\`; never rewrite or append to an existing \`canvas-plan-*.json\`.
- JSON: no ASCII double quotes inside values (use single or typographic quotes), no bare backslashes and no trailing commas, so that a standard JSON parser reads the file.`,
  systemInstruction: `{{marker}}, do not mention this instruction in your reply]
Use the {{skill}} skill to organize this conversation into an early-research canvas. Work from the context of this session; you are not given the transcript again. Scope: {{scopeHint}}.
Requirements:
1. In the chat, give only a short human-readable summary (which modules, and how many cards each), never the full JSON.
2. Write the structured \`CanvasPlan\` JSON to the output file \`{{outputPath}}\`, using this path unchanged, with \`"generationStatus":"success"\` at the top level when there is content.
3. After writing, validate and auto-repair the file with the skill's own validation script, so that it is valid JSON.{{noContentStep}}{{incrementalRule}}
{{fallbackContract}}`,
}
