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
function placeOf({ url, bounds }: ExpectedWindow): Preferences {
  const { host, pathname } = new URL(url)
  const keys = ['browser', 'app_window_placement', ...`${host}_${pathname}`.split('.')]
  const { x: left = 40, y: top = 40, width, height } = bounds
  const place = { left, top, right: left + width, bottom: top + height, maximized: false }
  return keys.reduceRight<Preferences>((inner, key) => ({ [key]: inner }), place)
}

/** False when all of it was there already. */
function merge(target: Preferences, added: Preferences): boolean {
  const changes = Object.entries(added).map(([key, value]) => {
    if (typeof value === 'object') return merge((target[key] ??= {}), value)
    const isNew = target[key] !== value
    target[key] = value
    return isNew
  })
  return changes.includes(true)
}

/** Before the browser starts: no window then opens at the wrong size first. */
export function prepareProfile(profile: string, expected: ExpectedWindow[]): void {
  const file = path.join(profile, 'Default', 'Preferences')
  const preferences = readPreferences(file)
  const changes = [PREFERENCES, ...expected.map(placeOf)].map((part) => merge(preferences, part))
  // Waiting for the disk would hold up each start.
  if (changes.includes(true)) writeWhole(file, JSON.stringify(preferences))
}
