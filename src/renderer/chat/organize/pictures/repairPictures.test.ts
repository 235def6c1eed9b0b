/*
 * Checks that a miscopied picture address is put back only when it is clear which one is meant.
 * Each row runs a plan with a single picture against a list of known addresses, and looks at both
 * the returned count and the address, which is changed in place.
 */
import { expect, test } from 'vitest'
import type { CanvasPlan } from '../plan/canvasPlan'
import { repairPlanImageUrls } from './repairPictures'

const BASE = 'https://storage.test/pictures/'
const [CHAIR, TABLE] = [`${BASE}${'chair'.repeat(9)}.png`, `${BASE}${'table'.repeat(9)}.png`]
const signed = (address: string, signature: string) => `${address}?q-signature=${signature}`
/** The same with some letters wrong. */
const miscopied = (address: string, letters: number) =>
  address.slice(0, -4 - letters) + '#'.repeat(letters) + address.slice(-4)

// The last column is the index of the expected address; without it nothing may change. The
// addresses have 79 characters, so 20 wrong letters score 1 - 20/79, about 0.75: enough for a
// single candidate (0.6), too little among several (0.9). The two near ones score about 0.99 and
// 0.98, closer than the margin of 0.06.
test.each([
  ['the same signature', signed('https://other.test/x', 's1'), [signed(CHAIR, 's1'), TABLE], 0],
  [
    'a signature of two',
    signed('https://other.test/x', 's'),
    [signed(CHAIR, 's'), signed(TABLE, 's')],
  ],
  ['a small mistake', miscopied(TABLE, 3), [CHAIR, TABLE], 1],
  ['many mistakes', miscopied(TABLE, 20), [CHAIR, TABLE]],
  ['many mistakes, one picture', miscopied(TABLE, 20), [TABLE], 0],
  ['nothing alike', 'https://x.test/', [TABLE]],
  ['two that are as near', miscopied(TABLE, 1), [miscopied(TABLE, 2), `${TABLE}g`]],
  ['a path', 'images/chair.png', [CHAIR]],
  ['no picture at all', CHAIR, []],
])('%s', async (_, url, known, meant?: number) => {
  const image = { id: 'i', url, note: { id: 'n', heading: '', body: 'x' } }
  const plan = { modules: [{ images: [image] }] } as unknown as CanvasPlan
  expect(await repairPlanImageUrls(plan, known)).toBe(meant === undefined ? 0 : 1)
  expect(image.url).toBe(meant === undefined ? url : known[meant])
})
