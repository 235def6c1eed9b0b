/*
 * Checks that cut markup keeps its text whole and its spans balanced in each piece.
 */
import { expect, test } from 'vitest'
import { cutMarkup } from './cutMarkup'

const textOf = (markup: string) => markup.replace(/<[^>]*>/g, '').replaceAll('&lt;', '<')

test('cuts within a nested colour, and each piece stands for itself', () => {
  const markup = '<span class="a">ab<span class="b">c&lt;d\nef</span></span>g'
  // An entity counts as one character, so cut 3 falls just before `&lt;` and cut 6 just after the
  // line break.
  expect(cutMarkup(markup, [3, 6])).toEqual([
    '<span class="a">ab<span class="b">c</span></span>',
    '<span class="a"><span class="b">&lt;d\n</span></span>',
    '<span class="a"><span class="b">ef</span></span>g',
  ])
})

test('loses no character, wherever the cuts lie', () => {
  const markup = 'x&lt;<span class="a">yz</span>&lt;'
  // Cut 5 is the text's end and leaves an empty last piece.
  for (const cuts of [[], [0], [1, 2, 3, 4], [5], [2, 2]])
    expect(cutMarkup(markup, cuts).map(textOf).join('|').replaceAll('|', '')).toBe('x<yz<')
  expect(cutMarkup(markup, [1, 2]).map(textOf)).toEqual(['x', '<', 'yz<'])
})
