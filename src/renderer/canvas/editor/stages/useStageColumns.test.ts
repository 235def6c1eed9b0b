import { expect, test } from 'vitest'
import { DEFAULT_DOUBLE_DIAMOND_LAYOUT } from './scaffoldLayout'
import { useStageColumns } from './useStageColumns'

const open = (storedLayout: string) => {
  const columns = useStageColumns()
  columns.init('double_diamond', storedLayout)
  return columns
}
const DEFAULT = JSON.stringify(DEFAULT_DOUBLE_DIAMOND_LAYOUT())

test.each(['', 'no layout', '{"columns":[]}', 'null'])('%j stands for the first layout', (text) => {
  expect(open(text).serializeLayout()).toBe(DEFAULT)
})

test('a point belongs to the column whose borders hold it', () => {
  const { hitStage, hide, show } = open('')
  const at = (x: number, y = 500) => hitStage({ x, y })
  expect([at(620), at(650), at(680), at(620, 1120), at(620, 1121)]).toEqual([
    'double_diamond:discover',
    '',
    'double_diamond:define',
    'double_diamond:discover',
    '',
  ])
  hide()
  expect(at(620)).toBe('')
  show()
  expect(at(620)).toBe('double_diamond:discover')
})

test('columns keep their places while they are hidden, until the stages are laid out anew', () => {
  const first = open('')
  first.updateColumns([{ stage_key: 'develop', x: 5, y: 6, width: 700, height: 800 }])
  first.hide()
  const again = open(first.serializeLayout())
  expect(again.hidden.value).toBe(true)
  expect(again.columns.value.map(({ rect }) => rect.x)).toEqual([80, 680, 5, 1880])
  expect(again.apply()).toBe(DEFAULT)
})

test('a stage of another version shows by its key', () => {
  const rect = { stage_key: 'reflect', x: 0, y: 0, width: 10, height: 10 }
  const { columns } = open(JSON.stringify({ columns: [rect] }))
  expect(columns.value[0]).toMatchObject({
    index: 0,
    label_en: 'reflect',
    label_zh: 'reflect',
    rect,
  })
})
