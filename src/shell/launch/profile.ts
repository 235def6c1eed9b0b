import { readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../files/writeWhole'
import type { Rectangle } from '../types'

interface ExpectedWindow {
  /** The address as the browser loads it. */
  url: string
  bounds: Partial<Rectangle> & Pick<Rectangle, 'width' | 'height'>
}

type Preferences = Record<string, any>

/** Helpers of a browser that have no place in an application. */
const PREFERENCES: Preferences = {
  translate: { enabled: false },
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
}

function readPreferences(file: string): Preferences {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Preferences
  } catch {
    return {}
  }
}

/** The browser keeps a window's place under its address, whose dots it takes for levels. */
function place(preferences: Preferences, { url, bounds }: ExpectedWindow): void {
  const { host, pathname } = new URL(url)
  const keys = ['browser', 'app_window_placement', ...`${host}_${pathname}`.split('.')]
  const { x: left = 40, y: top = 40, width, height } = bounds
  const target = keys.reduce<Preferences>((level, key) => (level[key] ??= {}), preferences)
  Object.assign(target, { left, top, right: left + width, bottom: top + height, maximized: false })
}

/** Before the browser starts: no window then opens at the wrong size first. */
export function prepareProfile(profile: string, expected: ExpectedWindow[]): void {
  const file = path.join(profile, 'Default', 'Preferences')
  const preferences = { ...readPreferences(file), ...PREFERENCES }
  for (const window of expected) place(preferences, window)
  writeWhole(file, JSON.stringify(preferences))
}
