// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { i18n } from '../../../i18n'
import { parseCanvasPlan } from './parseCanvasPlan'

// Some messages come from the translations and are matched in English below, so the language must
// be fixed.
beforeEach(() => void (i18n.global.locale.value = 'en-US'))

const MODULE = { key: 'people', cards: [{ id: 'a', heading: 'A', body: 'text' }] }

// A string is the expected status; a pattern must match the message of an error. The first row
// combines a fence with trailing commas, which plain JSON parsing would refuse.
test.each([
  ['```JSON\n{"modules": [MODULE,],}\n```', 'success'],
  ['Here it is: {"modules": [MODULE]} – done', 'success'],
  ['{"modules": []}', 'empty'],
  ['{"modules": [], "generationStatus": "success"}', /success 但无模块/],
  ['{"modules": [MODULE], "generationStatus": "empty"}', /empty 但含模块/],
  ['{"modules": [{"key": "People", "cards": []}, null, 3]}', /无有效模块/],
  ['{"modules": {}}', /不是数组/],
  ['{"modules": [MODULE], "raw_output": "…"}', /could not be repaired/],
  ['{"generationStatus": "error", "note": " too long "}', /^too long$/],
  ['{"generationStatus": "error"}', /^Canvas plan generation failed$/],
  ['[MODULE]', /not valid JSON/],
  ['{"modules": [MODULE', /not valid JSON/],
  ['', /not valid JSON/],
])('%s', (text, expected) => {
  // Replaces the first `MODULE` only, so a row can hold no more than one.
  const outcome = parseCanvasPlan(text.replace('MODULE', JSON.stringify(MODULE)))
  if (typeof expected === 'string') expect(outcome.status).toBe(expected)
  else expect(outcome).toEqual({ status: 'error', message: expect.stringMatching(expected) })
})

test('a plan with endless blanks is read like any other', () => {
  // The first bracket opens `modules`, so the million blanks fall between tokens and the JSON
  // stays valid. A pattern that backtracks over blanks would stall here.
  const plan = JSON.stringify({ modules: [MODULE] })
  expect(parseCanvasPlan(plan.replace('[', `${' '.repeat(1e6)}[`)).status).toBe('success')
})
