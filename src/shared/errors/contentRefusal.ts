/** Words by which a refusal on moderation grounds is told from any other. */
const CONTENT_REFUSAL_KEYWORDS = [
  '内容审核',
  '敏感',
  '违规',
  '不适合',
  '不安全',
  '违反',
  'content.?moderation',
  'moderation',
  'policy.?violation',
  'violation',
  'unsafe',
  'not.?allowed',
  'disallowed',
]

const CONTENT_REFUSAL_RE = new RegExp(CONTENT_REFUSAL_KEYWORDS.join('|'), 'i')

export const isContentRefusalText = (text: string): boolean => CONTENT_REFUSAL_RE.test(text)
