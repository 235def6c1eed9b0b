/*
 * Checks which file paths are found in the text of an answer, and in which spelling.
 */
import { expect, test } from 'vitest'
import { extractArtifactPathsFromText } from './textPaths'

test.each([
  ['见 /workspace/海报.pdf', ['/workspace/海报.pdf']],
  ['`art/report.PDF` and report.pdf.', ['art/report.PDF']],
  ['`a.pdf,b.pdf`', ['b.pdf']],
  ['saved to ./art/a.png.', []],
  ['已生成海报设计.pdf，另见 `海报设计.pdf`', ['已生成海报设计.pdf']],
  ['(plan.docx), `src/main.ts` and main.ts', ['src/main.ts', 'plan.docx']],
  ['`https://x.test/a.png` and `npm run a.b`', []],
  ['me@mail.zip, v1.pdfx', []],
  ['见 /输出/海报.pdf', []],
  [
    '/workspace/a%20b.md and [c](sandbox:/workspace/c%20d.md)',
    ['/workspace/a%20b.md', '/workspace/c d.md'],
  ],
])('%j names %j', (text, paths) => {
  expect(extractArtifactPathsFromText(text)).toEqual(paths)
})
