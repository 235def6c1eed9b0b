import { expect, test } from 'vitest'
import { extractMetaFromParsed, parseLooselyFromBadJson } from './courseMeta'

test.each([
  [{ outlines: [{}, {}], course_meta: { total_scenes: 8, brief: ' 椅子 ' } }, 2, '椅子'],
  [{ outlines: [], course_meta: { total_scenes: 8, brief: ' ' } }, 8, undefined],
  [{ course_meta: { total_scenes: 2.5 } }, undefined, undefined],
])('an outline %j tells the pages and the brief', (outline, pageCount, brief) => {
  expect(extractMetaFromParsed(outline)).toEqual({ pageCount, brief })
})

test('an outline with a quote within its text still tells most of it', () => {
  const broken =
    '{"brief": "一把\\"好\\"椅子\\\\new，"坐"得稳", "outlines": [{"id": "scene_1"}, {"id" :"scene_2"}]}'
  expect(parseLooselyFromBadJson(broken)).toEqual({ pageCount: 2, brief: '一把"好"椅子\\new，' })
})
