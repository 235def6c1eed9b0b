/** By how many ms the clock of each sandbox is ahead, by its data link. */
const clocks = new Map<string, number>()

/** Replies tell the sandbox's time, without the part of a second. */
export function noteClock(link: string, { headers }: Response): void {
  const told = Date.parse(headers.get('date') ?? '')
  if (told) clocks.set(link, told - Date.now())
}

export const clockAheadOf = (link: string): number => clocks.get(link) ?? 0
