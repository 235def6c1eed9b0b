// Prompts come back from the agent as they were sent. These beginnings tell which paragraphs the user
// never wrote; stored conversations rely on them, so none may go.

const HIDDEN_MARKERS: readonly string[] = [
  '[系统指令，用户不可见',
  '[System note - hidden from user',
]

/** Paragraphs that follow a hidden one. */
const HIDDEN_CONTINUATION_MARKERS: readonly string[] = [
  '【表达铁律】',
  '【插件保密】',
  '【能力清单保密】',
  '【身份真实性例外】',
  '【篇幅约束】',
  '[Expression rules]',
  '[Plugin confidentiality]',
  '[Capability inventory confidentiality]',
  '[Identity truthfulness exception]',
  '【当前阶段约束】',
  '【图片素材处理指令】',
  '[Current stage constraint]',
  '当前处于中文环境，使用简体中文回答',
  'Your output language MUST be English',
  'If the user message is written in Chinese',
  'IMPORTANT: Base your language decision solely on the natural language',
]

const ALL_MARKERS = [...HIDDEN_MARKERS, ...HIDDEN_CONTINUATION_MARKERS]

export const isHiddenParagraph = (paragraph: string): boolean =>
  ALL_MARKERS.some((marker) => paragraph.trim().startsWith(marker))

/** What a user's bubble shows of a text: all before its first hidden instruction. */
export function stripOrganizeSystemInstruction(text: string): string {
  if (!text) return text
  const found = HIDDEN_MARKERS.map((marker) => text.indexOf(marker)).filter((at) => at >= 0)
  return found.length > 0 ? text.slice(0, Math.min(...found)).trimEnd() : text
}
