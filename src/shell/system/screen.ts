import { readFileSync } from 'node:fs'
import { isDeepStrictEqual } from 'node:util'
import { writeWhole } from '../../files/writeWhole'
import type { Rectangle, Shell } from '../types'
import type { CommandRunner } from './run'
import { displayQuery } from './displays'

interface ScreenFacts {
  workAreas: Rectangle[]
  prefersDark: boolean
}

function remembered(file: string): ScreenFacts | undefined {
  try {
    const facts = JSON.parse(readFileSync(file, 'utf8')) as ScreenFacts
    return facts.workAreas.length > 0 ? facts : undefined
  } catch {
    return undefined
  }
}

/**
 * Asking the system takes longer than a window takes to open, and the answer seldom changes: so a
 * start goes by the last one and asks anew in the background.
 */
export function createScreen(
  file: string,
  platform: NodeJS.Platform,
  commands: CommandRunner,
): Shell['screen'] & { refresh(): Promise<void> } {
  const { workAreas, prefersDark } = displayQuery(platform)
  let known = remembered(file)
  const listeners: Array<() => void> = []
  const attempt = <T>(work: () => T, fallback: T): T => {
    try {
      return work()
    } catch {
      return fallback
    }
  }

  function facts(): ScreenFacts {
    known ??= {
      workAreas: attempt(() => workAreas.parse(commands.runSync(...workAreas.command)), []),
      prefersDark: attempt(
        () => prefersDark.parse(commands.runSync(...prefersDark.command)),
        false,
      ),
    }
    return known
  }

  function areas(): Rectangle[] {
    const found = facts().workAreas
    if (found.length === 0) throw new Error('The displays could not be read')
    return found
  }

  return {
    primaryWorkArea: () => areas()[0]!,
    workAreas: areas,
    prefersDark: () => facts().prefersDark,
    onChanged: (listener) => void listeners.push(listener),
    async refresh() {
      const [foundAreas, isDark] = await Promise.all([
        commands.run(...workAreas.command).then(workAreas.parse, () => []),
        commands.run(...prefersDark.command).then(prefersDark.parse, () => false),
      ])
      // A session without a display says nothing about those of the next one.
      if (foundAreas.length === 0) return
      const found = { workAreas: foundAreas, prefersDark: isDark }
      const hasChanged = !isDeepStrictEqual(known?.workAreas, foundAreas)
      known = found
      writeWhole(file, JSON.stringify(found))
      if (hasChanged) for (const listener of listeners) listener()
    },
  }
}
