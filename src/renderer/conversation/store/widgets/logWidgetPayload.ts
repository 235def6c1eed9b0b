/*
 * Writes to the debug log what shapes a widget's look, picked out of its code by patterns: the
 * first style element, the variables that are set, and up to 40 fill and stroke colours.
 */
import type { WidgetPayload } from '../../chatTurn'
import { debugLog } from '../../diagnostics/debugLog'

/**
 * The pattern needs the g flag, as matchAll throws without it.
 */
const all = (code: string, pattern: RegExp) => [...code.matchAll(pattern)].map(([found]) => found)

/** What decides the look of a widget, for whoever wonders about it. */
export function logWidgetPayload(source: string, toolName: string, payload: WidgetPayload): void {
  const { title, renderMode, widgetCode: code } = payload
  debugLog('widget', `[Corvale][widget] ${source}`, () => ({
    toolName,
    title,
    renderMode,
    length: code.length,
    code,
    style: /<style[\s\S]*?<\/style>/i.exec(code)?.[0] ?? 'no style element',
    variables: all(code, /--[\w-]+\s*:[^;}"']+/g),
    colours: all(code, /\b(?:fill|stroke)="[^"]*"/g).slice(0, 40),
  }))
}
