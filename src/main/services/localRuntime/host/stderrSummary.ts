const SECRETS = [
  /(token=)[^&\s;"']*/gi,
  /(cookie:[^\S\n]*)[^\n]*/gi,
  /(zuv-auth-[A-Za-z0-9_-]+=)[^\s;]*/g,
]
const SUMMARY_LINES = 4
const SUMMARY_LENGTH = 400

/** No text of the runtime is logged or shown without this. */
export const redactSecrets = (text: string): string =>
  SECRETS.reduce((rest, secret) => rest.replace(secret, '$1***'), text)

export function summarizeStderr(lines: string[]): string {
  const text = redactSecrets(lines.slice(-SUMMARY_LINES).join(' | ')).replace(/\s+/g, ' ').trim()
  return text.length > SUMMARY_LENGTH ? `${text.slice(0, SUMMARY_LENGTH)}…` : text
}
