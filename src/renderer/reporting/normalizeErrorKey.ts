const EMPTY_KEY = '<empty>'
const MAX_KEY_LENGTH = 100

/** What differs between two occurrences of one error, in the order in which it is taken out. */
const VARYING: Array<[RegExp, string]> = [
  [/(https?:\/\/[^\s?#]*)[?#]\S*/gi, '$1'],
  [/#\S*/g, ''],
  [/[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi, '<id>'],
  [/\b[0-9a-f]{32,}\b/gi, '<id>'],
  [/\b(?=[a-z]*\d)(?=\d*[a-z])[a-z\d]{5,}\b/gi, '<id>'],
  [/\d{3,}/g, '<n>'],
  [/\s+/g, ' '],
]

export function normalizeErrorKey(message?: string): string {
  const text = message?.trim()
  if (!text) return EMPTY_KEY
  const key = VARYING.reduce((rest, [pattern, mark]) => rest.replace(pattern, mark), text)
  return key.trim().slice(0, MAX_KEY_LENGTH)
}
