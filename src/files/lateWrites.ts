import { isWithin } from './isWithin'

const FULL_DISK_PAUSE_MS = 5_000

type Write = () => unknown

/** What the disk had no room for, by the file or folder that it belongs in. */
const due = new Map<string, Write>()
let round: Promise<void> | undefined
let pause: NodeJS.Timeout | undefined

async function attempt(place: string, write: Write): Promise<void> {
  await write()
  if (due.get(place) === write) due.delete(place)
}

async function tryAll(): Promise<void> {
  for (const [place, write] of due) await attempt(place, write).catch(() => {})
}

/** As much of what is due as there is room for by now. */
export function writeWhatIsDue(): Promise<void> {
  clearTimeout(pause)
  round ??= tryAll().finally(() => {
    round = undefined
    goOn()
  })
  return round
}

function goOn(): void {
  clearTimeout(pause)
  if (due.size > 0) pause = setTimeout(writeWhatIsDue, FULL_DISK_PAUSE_MS).unref()
}

/** Resolves when nothing that is due can come there any more: it is free for something newer, or gone. */
export async function withdrawWrites(place: string): Promise<void> {
  for (const one of due.keys()) if (isWithin(place, one)) due.delete(one)
  await round
}

/**
 * Writes now or, when that fails, as soon as there is room on the disk. Answers whether it was now.
 * @param tell hears why it wasn't
 */
export async function writeOrOwe(
  place: string,
  write: Write,
  tell: (error: Error) => void,
): Promise<boolean> {
  await withdrawWrites(place)
  due.set(place, write)
  try {
    await attempt(place, write)
    return true
  } catch (error) {
    tell(error as Error)
    goOn()
    return false
  }
}
