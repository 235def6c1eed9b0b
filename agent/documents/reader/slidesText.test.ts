import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { pack, relationships } from '../../practice/samples/office/openXml'
import { slidesText } from './slidesText'

const run = (text: string) => `<a:r><a:rPr/><a:t>${text}</a:t></a:r>`
const row = (...cells: string[]) =>
  `<a:tr>${cells.map((cell) => `<a:tc><a:txBody><a:p>${cell && run(cell)}</a:p></a:txBody></a:tc>`).join('')}</a:tr>`
const points = (values: (string | number)[]) =>
  values.map((value, index) => `<c:pt idx="${index}"><c:v>${value}</c:v></c:pt>`).join('')

const SLIDE = [
  `<a:p>${run('Two')}${run(' ')}${run('words')}<a:br/>${run('R&amp;D')}</a:p>`,
  `<a:tbl>${row('Name', 'Mark', 'Note')}${row('00123', '', 'late')}</a:tbl>`,
  `<mc:AlternateContent><mc:Choice><a:p>${run('Area ')}<m:oMath><m:r><m:t>ab</m:t></m:r></m:oMath></a:p></mc:Choice>` +
    `<mc:Fallback><a:p>${run('Area')}</a:p></mc:Fallback></mc:AlternateContent>`,
]
const NUMBER = `<a:p><a:fld id="{1}" type="slidenum"><a:t>1</a:t></a:fld></a:p>`
const CHART =
  `<c:title><a:p>${run('Sales')}</a:p></c:title><c:ser><c:tx>${points(['2025'])}</c:tx>` +
  `<c:cat>${points(['East', 'West'])}</c:cat><c:val>${points([1.5, 2])}</c:val></c:ser>`

test('the text of slides holds their tables, formulas, charts, diagrams and notes', async () => {
  const file = path.join(mkdtempSync(path.join(tmpdir(), 'crv-slides-')), 'deck.pptx')
  const deck = await pack({
    'ppt/slides/slide1.xml': SLIDE.join(''),
    'ppt/slides/_rels/slide1.xml.rels': relationships([
      ['chart', '../charts/chart7.xml'],
      ['diagramData', '../diagrams/data1.xml'],
      ['notesSlide', '../notesSlides/notesSlide1.xml'],
    ]),
    'ppt/charts/chart7.xml': CHART,
    'ppt/diagrams/data1.xml': `<a:p>${run('Step')}</a:p>`,
    'ppt/notesSlides/notesSlide1.xml': `<a:p>${run('Speak up')}</a:p>${NUMBER}`,
  })
  writeFileSync(file, deck)
  expect((await slidesText(file)).split('\n')).toEqual([
    '# Slide 1',
    'Two words',
    'R&D',
    'Name | Mark | Note',
    '00123 |  | late',
    'Area $ab$',
    'Chart: Sales',
    '2025: East 1.5, West 2',
    'Step',
    'Notes: Speak up',
  ])
})
