/*
 * Measures how the page copes with long Markdown answers. Generated text is streamed into the
 * stage in small steps, once at half and once at full length, and the two amounts of work are
 * compared; a single huge paragraph is then shown in one go. All runs share one page, one after
 * the other.
 */
import type { Page } from 'puppeteer-core'
import { openStage } from '../support/openStage'
import { pageTasks } from './pageTasks'
import { row } from './statistics'

const KILOBYTES = 200
const CHUNK_LENGTH = 60
const PAUSE_MS = 4
const PARAGRAPH_LENGTH = 1_000_000

/** A bit of everything that agents write. */
const SECTION = `## 第 N 节 Section N

这是一段**中文**说明，混排 *English words*、\`inline code\` 和[链接](https://example.com/N)，公式 $x_N = \\frac{N}{2}$ 与价格 $5。A second sentence that is long enough to wrap, so that there is something to lay out.

- 第一点 N：留白与节奏
- Second point with a [link](https://example.com)
  - nested N

| 方案 | Colour | 备注 |
|---|:-:|--:|
| A | red | N |
| B | blue | 3 |

\`\`\`ts
const value = N
const more = value < 2 ? 'a' : 'b'
\`\`\`

> 引用 N: less is more.

`

export const answerOf = (length: number) => {
  let text = ''
  // Numbering the sections keeps their text from repeating exactly. The last one is cut wherever
  // the length falls.
  for (let n = 1; text.length < length; n++) text += SECTION.replaceAll('N', String(n))
  return text.slice(0, length)
}

/** The page's work while the text arrives, all of which it has before any time is taken. */
async function stream(page: Page, text: string) {
  const answer = await page.evaluateHandle((given) => given, text)
  const arrive = () =>
    page.evaluate(
      async (content, length, pause) => {
        window.stage.isStreaming = true
        // The bound lets a last, partial chunk through: 100 characters in steps of 60 give ends of
        // 60 and 120, and the slice stops at 100. At 200,000 characters this makes 3,334 steps.
        for (let end = length; end < content.length + length; end += length) {
          window.stage.content = content.slice(0, end)
          await new Promise((resolve) => setTimeout(resolve, pause))
        }
        window.stage.isStreaming = false
        // Work that follows the last chunk still counts towards the measurement.
        await new Promise((resolve) => setTimeout(resolve, 500))
      },
      answer,
      CHUNK_LENGTH,
      PAUSE_MS,
    )
  const tasks = await pageTasks(page, arrive)
  await page.evaluate(() => void (window.stage.content = ''))
  return tasks
}

/** The page's work until all of a text stands that was there before, with nowhere to cut it. */
async function showParagraph(page: Page) {
  // The phrase has 24 characters, so 41,666 repeats and the ending make 999,994.
  const paragraph = `${'One word after another, '.repeat(PARAGRAPH_LENGTH / 24)}to the end`
  const answer = await page.evaluateHandle((given) => given, paragraph)
  return pageTasks(page, () =>
    page.evaluate(async (content) => {
      window.stage.content = content
      while (!document.querySelector('.markdown')!.textContent.trimEnd().endsWith('to the end'))
        await new Promise((resolve) => setTimeout(resolve, 50))
    }, answer),
  )
}

/** An answer costs time in proportion to its length, and never holds up the page. */
export async function benchAnswer(): Promise<void> {
  const { page, close } = await openStage('tests/markdown/stage.ts')
  // A first run whose result is dropped, so that one-time costs don't weigh on the half-length
  // run. Linear work then gives a ratio near 2, quadratic work near 4.
  await stream(page, answerOf(10_000))
  const half = await stream(page, answerOf((KILOBYTES * 1000) / 2))
  const whole = await stream(page, answerOf(KILOBYTES * 1000))
  const paragraph = await showParagraph(page)
  await close()
  const times = `(${whole.work.toFixed(0)} ms to ${half.work.toFixed(0)} ms)`
  row(
    `An answer of ${KILOBYTES} KB, to one of half the length`,
    `${(whole.work / half.work).toFixed(2)} times ${times}`,
    'at most 2.5 times',
  )
  row('Its longest task', `${whole.longest.toFixed(0)} ms`, 'at most 50 ms')
  row('A paragraph of 1 MB, on screen', `${paragraph.work.toFixed(0)} ms`, 'at most 5000 ms')
}
