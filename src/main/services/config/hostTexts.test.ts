import { expect, it } from 'vitest'
import type { HostLocale } from '../../../shared/hostServices'
import { tMain } from './hostTexts'

it.each([
  ['en-US', 'menu.app.quit', { app: 'X' }, 'Quit X'],
  ['fr-FR', 'menu.app.quit', { app: 'X' }, '退出 X'],
  ['en-US', 'auth.failedWithStatus', { status: 0 }, '{label} failed (0)'],
  ['en-US', 'no.such.key', {}, 'no.such.key'],
])('finds the text in %s for %s', (locale, key, values, text) =>
  expect(tMain(locale as HostLocale, key, values)).toBe(text),
)
