import { expect, test } from 'vitest'
import type { TaskTreeNode } from '../../../shared/hostServices'
import { findCandidates } from './candidates'

const file = (name: string, mtime = 1): TaskTreeNode => ({ name, path: name, type: 'file', mtime })
const folder = (name: string, ...children: TaskTreeNode[]): TaskTreeNode => ({
  name,
  path: name,
  type: 'dir',
  mtime: 1,
  children,
})

const found = (tree: TaskTreeNode[], since = 0) =>
  findCandidates(tree, since).map(({ path }) => path)

test('files named after courses are tried first, pages last, the newest of each before others', () => {
  const tree = [
    folder('x', file('course-a.json'), file('course-b.json')),
    file('a-course.json', 10),
    file('notes.json', 20),
    file('Intro-COURSE.HTML', 30),
  ]
  const order = ['a-course.json', 'x/course-b.json', 'x/course-a.json', 'notes.json']
  expect(found(tree)).toEqual([...order, 'Intro-COURSE.HTML'])
  expect(found(tree, 20)).toEqual(['notes.json', 'Intro-COURSE.HTML'])
})

test('what tools and the course pipeline leave behind is no course', () => {
  const names = ['my-package.json', 'lesson.meta.json', 'Stage10-x.json', 'course.html', 'a.txt']
  const hidden = ['.corvale', '.pipeline', '.Runs', 'node_modules'].map((name) =>
    folder('deep', folder(name, file('a-course.json'))),
  )
  const run = folder('deep', folder('.runs', file('a-course.json'), file('stage1-outlines.json')))
  expect(found([...hidden, run, ...names.map((name) => file(name))])).toEqual([
    'deep/.runs/a-course.json',
  ])
})
