/*
 * Makes the sample files that the files panel is measured with, all in memory; the caller writes
 * them to disk. Each entry pairs its content with the selector that tells when the first of it is
 * on screen.
 */
import { makePdf } from '../../agent/practice/samples/makePdf'
import { makeXlsx } from '../../agent/practice/samples/office/makeXlsx'
import { answerOf } from './answer'

export interface LargeFile {
  title: string
  name: string
  content: string | Buffer
  /** What its reader waits for. */
  shows: string
  /**
   * It is handed on with the path when the file is opened, and is undefined for all but the
   * changed file.
   */
  kind?: 'change'
}

/**
 * Whole lines are added until the length is reached, so the text can run over by part of a line.
 * The length counts characters; in UTF-8 the file is larger, as each Chinese character takes three
 * bytes.
 */
function linesOf(length: number): string {
  let text = ''
  for (let line = 1; text.length < length; line++)
    text += `第 ${line} 行 and some words in English\n`
  return text
}

/**
 * Each row has a label and nine numbers: row 2 holds 0.5, 2.5, 4.5 and so on up to 16.5.
 */
const rowsOf = (count: number) =>
  Array.from({ length: count }, (_, row) => [
    `读者 ${row}`,
    ...Array.from({ length: 9 }, (__, column) => row * column + 0.5),
  ])

export const makeLargeFiles = async (): Promise<LargeFile[]> => [
  {
    title: 'A text of 10 MB',
    name: 'log.txt',
    content: linesOf(10_000_000),
    shows: '.task-space__text-piece',
  },
  {
    title: 'A PDF of 200 pages',
    name: 'book.pdf',
    content: makePdf(200),
    shows: '.task-space__pdf-page:not([width="0"])',
  },
  {
    title: 'A sheet of 50,000 rows',
    name: 'visitors.xlsx',
    content: await makeXlsx({ Visitors: rowsOf(50_000) }),
    shows: '.task-space__sheet td',
  },
  {
    title: 'A changed file of 8 MB',
    name: 'data.txt',
    content: linesOf(8_000_000),
    shows: '.task-space__diff-line',
    kind: 'change',
  },
  {
    title: 'A Markdown file of 200 KB',
    name: 'handbook.md',
    content: answerOf(200_000),
    shows: '.task-space__preview-markdown > *',
  },
]
