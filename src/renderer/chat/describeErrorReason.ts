import { cutText } from '../../shared/text/cutText'

const MAX_REASON_LENGTH = 200

/** Where the services are, and the keys to them, is nothing that a user needs to see. */
const SECRETS: [RegExp, string][] = [
  [/\b\d{1,3}(\.\d{1,3}){3}\b(:\d+)?/g, '<host>'],
  [/\b[a-z\d.-]+\.(internal|local|net|com|cn)\b/gi, '<host>'],
  [/token=[^&\s]*/gi, 'token=<redacted>'],
]

/** A failure's own words, fit for the user. */
export function describeErrorReason(error: unknown): string {
  const message = String((error as Error | undefined)?.message ?? '')
  const masked = SECRETS.reduce((text, [secret, mask]) => text.replace(secret, mask), message)
  return cutText(masked, MAX_REASON_LENGTH)
}
