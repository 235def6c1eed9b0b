/** What a network answers in place of a service, as long as it wants a sign-in of its own. */
export const isWebPage = (reply: unknown): boolean =>
  typeof reply === 'string' && /^\s*</.test(reply)
