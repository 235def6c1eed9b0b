/** With any of these somebody else could finish the sign-in, or take it over. */
const SECRETS = /^(authorization|token|state|scene|code)$/i
const LIMIT = 500

const mask = (name: string, value: unknown) => {
  if (typeof value !== 'string' || !SECRETS.test(name)) return value
  if (value.length <= 12) return '*'.repeat(value.length)
  return value.slice(0, 4) + '*'.repeat(value.length - 8) + value.slice(-4)
}

/** What was sent or answered, without its secrets and never long. */
export function describeForLog(value: unknown): string {
  // The picture of a code says as much as the code.
  if (typeof value === 'string') return `(${value.length})`
  const text = JSON.stringify(value, mask) ?? ''
  return text.length > LIMIT ? `${text.slice(0, LIMIT)}… (${text.length})` : text
}
