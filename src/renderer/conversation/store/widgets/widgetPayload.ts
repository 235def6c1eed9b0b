/*
 * Recognises widgets in tool results and brings them into one payload shape. Text is parsed as
 * JSON, records are normalized, and lists are searched item by item; parsing and searching call
 * each other, so a list inside a text is found too. Whatever holds no widget gives undefined
 * rather than an error.
 */
import { isRecord } from '../../../../shared/isRecord'
import type { WidgetPayload } from '../../chatTurn'
import { fieldsOf, textOf } from '../wire'

export const isWidgetToolName = (toolName: string): boolean => /widget|visualizer/i.test(toolName)

/**
 * The tag must be the very first thing in the code; even a space before it makes the mode html.
 */
export const renderModeOf = (code: string) => (/^<svg[\s>]/i.test(code) ? 'svg' : 'html')

const isFilled = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== ''

export const filledTexts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter(isFilled) : []

function normalizeWidgetObject(value: unknown): WidgetPayload | undefined {
  const record = fieldsOf(value)
  // A result without a type may be a widget; one that names another type, such as "search_result",
  // is not.
  if (record.type != null && record.type !== 'visualizer_show_widget_result') return undefined
  // The first field that is not null or undefined is taken, even if it is blank, and blank code
  // gives no widget.
  const widgetCode = record.widget_code ?? record.widgetCode ?? record.code
  if (!isFilled(widgetCode)) return undefined
  const mode = record.render_mode ?? record.renderMode
  const loadingMessages = filledTexts(record.loading_messages ?? record.loadingMessages)
  return {
    title: textOf(record.title) ?? '',
    widgetCode,
    renderMode: isFilled(mode) ? mode.trim() : renderModeOf(widgetCode),
    ...(loadingMessages.length && { loadingMessages }),
  }
}

function parseText(text: string): WidgetPayload | undefined {
  // Plain text is turned away cheaply. Text such as {"a" passes this check, fails in JSON.parse
  // and ends in the catch.
  if (!/^\s*[{[]/.test(text)) return undefined
  try {
    const value: unknown = JSON.parse(text)
    return Array.isArray(value) ? parseWidgetPayload(value) : normalizeWidgetObject(value)
  } catch {
    return undefined
  }
}

/** The widget in a tool's result, which comes as a record, as its text or among content items. */
export function parseWidgetPayload(rawOutput: unknown): WidgetPayload | undefined {
  if (typeof rawOutput === 'string') return parseText(rawOutput)
  if (isRecord(rawOutput)) return normalizeWidgetObject(rawOutput)
  if (!Array.isArray(rawOutput)) return undefined
  // The first item that yields a widget wins; an item like "done" is passed over.
  for (const item of rawOutput) {
    const { text, content } = fieldsOf(item)
    const payload = parseText(textOf(text, fieldsOf(content).text) ?? '')
    if (payload) return payload
  }
  return undefined
}
