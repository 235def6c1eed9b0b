/*
 * Runs names, titles and addresses through the three functions and compares their answers with
 * fixed tables.
 */
import { expect, test } from 'vitest'
import {
  inferImageMediaTypeFromUrl,
  isPreviewableAttachment,
  isPreviewableImageAttachment,
} from './previewableMedia'

// ".png" fails for want of a character before its dot, "a?b.png" because the cut at the question
// mark leaves "a".
test.each([
  ['a.PNG', true],
  ['a.pdf?sign=x.zip', true],
  ['archive.zip', false],
  ['.png', false],
  ['a?b.png', false],
  ['a.constructor', false],
])('"%s" can be previewed: %s', (name, expected) =>
  expect(isPreviewableAttachment(name)).toBe(expected),
)

// The extension of "sketch.zip" outweighs its image type; only a title without one is judged by
// type.
test.each([
  ['A quiet evening', 'image/webp', true],
  ['A quiet evening', 'text/plain', false],
  ['sketch.zip', 'image/png', false],
])('the image "%s" of type %s is shown small: %s', (name, type, expected) =>
  expect(isPreviewableImageAttachment(name, type)).toBe(expected),
)

test.each([
  ['https://host/a/B.JPG?x=1#y', 'image/jpeg'],
  ['https://host/a.pdf', undefined],
  ['https://host.com', undefined],
])('%s names %s', (url, type) => expect(inferImageMediaTypeFromUrl(url)).toBe(type))
