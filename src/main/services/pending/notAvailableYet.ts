export const notAvailableText = (what: string) => `${what}: not available yet in this version`

/** Fails a request whose service comes with a later version; it never pretends success. */
export function notAvailableYet(what: string): never {
  const error = new Error(notAvailableText(what))
  throw Object.assign(error, { name: 'NotAvailableYetError', code: 'NOT_AVAILABLE_YET' })
}
