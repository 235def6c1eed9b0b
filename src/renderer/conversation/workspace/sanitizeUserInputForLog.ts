const MAX_LENGTH = 200

const PERSONAL_NUMBERS = [
  // Mobile numbers, then identity cards.
  /(?<!\d)1[3-9]\d{9}(?!\d)/g,
  /(?<!\d)\d{17}[\dXx](?!\d)/g,
]

/** What a usage event may carry of the user's words. */
export function sanitizeUserInputForLog(text = ''): string {
  const masked = PERSONAL_NUMBERS.reduce((rest, number) => rest.replace(number, '***'), text)
  return masked.length > MAX_LENGTH ? `${masked.slice(0, MAX_LENGTH)}...` : masked
}
