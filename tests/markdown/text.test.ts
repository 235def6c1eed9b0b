/*
 * Sends Markdown to the stage page in a real browser and checks what becomes of it: code,
 * pictures, tables, lists, links, formulas, and texts that are still growing. A test passes its
 * text through show, waits for a selector because Vue draws after the assignment, and then reads
 * the page or the asked list. The tests share one page, so the text and the list are emptied
 * before each of them.
 */
import { beforeEach, expect, test } from 'vitest'
import { useStage } from '../support/useStage'

const stage = useStage('tests/markdown/stage.ts')
const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
const lines = (count: number) =>
  Array.from({ length: count }, (_, index) => `line ${index + 1}`).join('\n')

const show = (content: string, isStreaming = false) =>
  stage.page.evaluate(
    (text, streaming) =>
      void Object.assign(window.stage, { content: text, isStreaming: streaming }),
    content,
    isStreaming,
  )
const textOf = (selector: string) => stage.page.$eval(selector, (element) => element.textContent)
const see = (selector: string) => stage.page.waitForSelector(selector)

// The wait for an empty block keeps a selector from matching what the previous test left behind.
// The list is emptied in place with splice, because the page's click handlers go on pushing to
// that same array.
beforeEach(async () => {
  await show('')
  await stage.page.waitForFunction('!document.querySelector(".markdown > *")')
  await stage.page.evaluate(() => void window.stage.asked.splice(0))
})

test('code shows and copies every sign as it was written', async () => {
  const { page } = stage
  await page.browserContext().overridePermissions(page.url(), ['clipboard-read', 'clipboard-write'])
  // The sample holds entities and shell signs that would change if they were decoded or expanded
  // on the way, so the comparison is with the raw string.
  const code = 'a &lt; b && "&amp;" < c ~/x $HOME $x'
  await show(`\`\`\`html\n${code}\n\`\`\`\n\nand \`&lt;b&gt; ~/x\` too`)
  await see('.code-block')
  // The content of a fenced block ends with a line break, that of inline code does not, hence the
  // added sign here and not in the next check.
  expect(await textOf('.code-block code')).toBe(`${code}\n`)
  expect(await textOf('p code')).toBe('&lt;b&gt; ~/x')
  await page.click('.code-block-header button')
  await see('.is-copied')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(`${code}\n`)
})

test('a picture stands inside its list or table', async () => {
  await show(`- one ![](${PIXEL}) more\n- two\n\n| a | b |\n|---|---|\n| ![](${PIXEL}) | 2 |`)
  await see('li .md-image img')
  await see('td .md-image img')
  // One list and one table. If a picture broke its container in two, the count would be higher.
  const counts = await stage.page.$$eval('.markdown ul, .markdown table', (all) => all.length)
  expect(counts).toBe(2)
})

test('neither a long heading nor a long address reaches into the next column', async () => {
  const heading = 'How many people found their way on the first attempt and without help'
  await show(`| ${heading} | ${heading} |\n|---|---|\n| https://a.test/${'x'.repeat(99)} | 2 |`)
  await see('td')
  const overhangs = await stage.page.$$eval('.markdown :is(th, td)', (cells) =>
    cells.map((cell) => {
      // A Range around the contents measures the text as it is laid out, which can stick out of
      // the cell's own box. Two headings and two cells below them make the four results.
      const text = new Range()
      text.selectNodeContents(cell)
      return text.getBoundingClientRect().right > cell.getBoundingClientRect().right
    }),
  )
  expect(overhangs).toEqual([false, false, false, false])
})

test('a list has room for its numbers, however high', async () => {
  // As wide as the number of the item below.
  await show('99. 1000\n1. next')
  await see('li')
  // A list marker is no node that could be measured, so the first item's text takes its part.
  // Markdown counts on from 99, which makes the second item number 100 although it is written as
  // 1. Going left from the text by the width of "1000" must still end inside the block.
  const roomLeft = await stage.page.$eval('.markdown li', (item) => {
    const text = new Range()
    text.selectNodeContents(item)
    const { left, width } = text.getBoundingClientRect()
    return left - width - item.closest('.markdown')!.getBoundingClientRect().left
  })
  expect(roomLeft).toBeGreaterThan(0)
})

test('a word that is placed elsewhere gets no further than its own block', async () => {
  await show(
    'Above\n\n<div>Block <span style="position: absolute; top: 0; left: 0">word</span></div>',
  )
  // The word is placed at the top of its nearest positioned ancestor. The paragraph "Above" pushes
  // the block down, so the two heights agree only if the block itself is that ancestor.
  const [block, word] = await Promise.all(
    ['.markdown div div', '.markdown span'].map(async (one) => (await see(one))!.boundingBox()),
  )
  expect(word!.y).toBe(block!.y)
})

test('a picture opens in full size, and Escape leads back to it', async () => {
  const { page } = stage
  await show(`![](${PIXEL})`)
  await (await see('.md-image button'))!.click()
  await see('.image-preview img')
  await page.keyboard.press('Escape')
  await page.waitForSelector('.image-preview', { hidden: true })
  expect(await page.evaluate(() => document.activeElement?.matches('.md-image button'))).toBe(true)
})

test('a workspace picture takes the place of its path; a path without one stays a word', async () => {
  // Functions given to evaluate run in the page and can't see variables of the test, so the
  // picture is passed as an argument. The replaced reader notes each path, fails with NOT_FOUND
  // for names with "missing", and otherwise returns the part of the data address after the comma.
  // It has to be in place before the text is shown.
  await stage.page.evaluate((pixel) => {
    const readFileBinary = async (path: string) => {
      window.stage.asked.push(path)
      if (path.includes('missing')) throw Object.assign(new Error('no'), { code: 'NOT_FOUND' })
      return { base64: pixel.split(',')[1], size: 42 }
    }
    Object.assign(window, { api: { sandbox: { readFileBinary } } })
  }, PIXEL)
  await show('图在 /workspace/图/a.png，还有 /workspace/missing.png 。\n\n`open /workspace/b.png`')
  await see('p .md-image img')
  await see('.markdown > .md-image img')
  // Without this wait the next check could pass merely because nobody had looked for the missing
  // file yet.
  await stage.page.waitForFunction('window.stage.asked.some((path) => path.includes("missing"))')
  // A picture adds no text, so only the gap where the first path stood remains.
  expect(await textOf('.markdown p')).toBe('图在 ，还有 /workspace/missing.png 。')
})

test('a growing text keeps what is finished, and its code window follows the newest line', async () => {
  const { page } = stage
  // The fence stays open, as in a text that is still arriving. The expand button names the number
  // of lines, so waiting for that number proves that the new text has been drawn.
  const growTo = async (count: number) => {
    await show(`First words\n\n\`\`\`\n${lines(count)}`, true)
    await page.waitForFunction(
      (text) => document.querySelector('.code-block-expand-btn')?.textContent?.includes(text),
      {},
      String(count),
    )
  }
  // The parameter called window is the scrolling pre element, not the global one. One pixel of
  // tolerance allows for fractional sizes.
  const seesLastLine = () =>
    page.$eval('.code-block pre', (window) => {
      const code = window.firstElementChild!
      return code.getBoundingClientRect().bottom <= window.getBoundingClientRect().bottom + 1
    })
  await growTo(30)
  // This handle is kept until the end: if a later drawing replaced the finished paragraph instead
  // of keeping it, the element would no longer be connected.
  const first = await see('.markdown-section > p')
  await expect.poll(seesLastLine).toBe(true)
  await growTo(60)
  await expect.poll(seesLastLine).toBe(true)

  await show(`First words\n\n\`\`\`\n${lines(60)}\n\`\`\``)
  await see('.code-block:not(.is-growing)')
  // Once the fence is closed, the view no longer stays at the end of the code.
  await expect.poll(seesLastLine).toBe(false)
  expect(await first!.evaluate((one) => one.isConnected)).toBe(true)
})

test('long code is clipped, opens, folds, and comes back clipped', async () => {
  const { page } = stage
  // The samples stand on both sides of the limit: ten lines are shown whole, eleven are clipped,
  // so just one expand button appears.
  await show(`\`\`\`yaml\n${lines(10)}\n\`\`\`\n\n\`\`\`\n${lines(11)}\n\`\`\``)
  const bar = (await see('.code-block-expand-btn'))!
  expect(
    await page.$$eval('.code-block-header__lang', (all) => all.map((one) => one.textContent)),
  ).toEqual(['yaml', 'code'])
  expect((await page.$$('.code-block-expand-btn')).length).toBe(1)
  await bar.click()
  await see('.is-code-expanded')
  // The last header button with aria-expanded belongs to the longer block. Its handle serves for
  // folding and for unfolding, and the second click must lead to the clipped view, not to the
  // expanded one from before.
  const fold = (await page.$$('.code-block-header [aria-expanded]')).at(-1)!
  await fold.click()
  await page.waitForSelector('.code-block-expand-btn', { hidden: true })
  await fold.click()
  await see('.is-code-truncated .code-block-expand-btn')
})

test('suggested questions and files are asked for, other links open outside', async () => {
  const { page } = stage
  // Both ways out of the page are recorded with "open " in front, while paths and suggestions
  // arrive bare through the stage's handlers. That prefix tells in the expected list which way a
  // link took.
  await page.evaluate(() => {
    const open = (url: unknown) => window.stage.asked.push(`open ${url}`)
    window.open = (url) => (open(url), null)
    Object.assign(window, { api: { openExternal: async (url: string) => open(url) } })
  })
  await show(
    '[报告](/workspace/报告.docx) [site](https://example.com/a.pdf) me@example.com note[^1]\n\n想深入？→\n\n- [追问：为什么？](suggest)\n\n[^1]: The note',
  )
  await see('.suggest-group__item')
  for (const link of await page.$$('.markdown a')) await link.click()
  const asked = await page.evaluate(() => [...window.stage.asked])
  // The entries come in the order of the links in the text. The footnote adds none, and the
  // suggestion is asked without its "追问：" prefix.
  expect(asked).toEqual([
    '/workspace/报告.docx',
    'open https://example.com/a.pdf',
    'open mailto:me@example.com',
    '为什么？',
  ])
  // The line that leads up to the suggestions is not drawn as text.
  expect(await textOf('.markdown')).not.toContain('想深入')
})

test('formulas are set, prices are not', async () => {
  await show(
    '由 $E = mc^2$ 得 \\(x\\)，价格 $5 和 $10。\n\n$$\na\n\n- b\n$$\n\n| $P(A|B)$ |\n|---|\n| 1 |',
  )
  await see('th mjx-container svg')
  await see('.is-displayed mjx-container svg')
  // Each label holds the source with its delimiters. The third shows that a blank line and a dash
  // inside a formula start no paragraph and no list, the fourth that a bar inside one doesn't
  // split a table cell.
  expect(await stage.page.$$eval('.md-formula', (all) => all.map((one) => one.ariaLabel))).toEqual([
    '$E = mc^2$',
    '\\(x\\)',
    '$$\na\n\n- b\n$$',
    '$P(A|B)$',
  ])
  expect(await textOf('.markdown p')).toContain('价格 $5 和 $10。')
})

test('equations keep their order in the numbers, though one is set before its last signs arrive', async () => {
  const [first, second] = ['a', 'b'].map((sign) => `$$\\begin{equation}${sign}\\end{equation}$$`)
  // An id with "mjx-eqn:1" in it gives "1", the number of the equation.
  const numbers = () =>
    stage.page.$$eval('.markdown [id*="mjx-eqn"]', (all) => all.map(({ id }) => id.split(':')[1]))
  // Without the closing dollar signs the equation is already complete and gets its number. Setting
  // it again when they arrive must not use up another one, or the list below would not start with
  // 1.
  await show(first!.slice(0, -2), true)
  await expect.poll(numbers).toEqual(['1'])
  await show(`${first}\n\nthen\n\n${second}`, true)
  await expect.poll(numbers).toEqual(['1', '2'])
})

test('code gets its colours, also while it is still being written', async () => {
  const code = Array.from({ length: 40 }, (_, index) => `const value${index} = "text"`).join('\n')
  await show(`\`\`\`ts\n${code}`, true)
  await see('.code-block.is-growing .hljs-keyword')
  await show(`\`\`\`ts\n${code}\nlet last = 1\n\`\`\``)
  // Forty lines with const and one with let make 41 keywords, so this waits until the line added
  // last is coloured too.
  await stage.page.waitForFunction('document.querySelectorAll(".hljs-keyword").length === 41')
  expect(await textOf('.code-block code')).toBe(`${code}\nlet last = 1\n`)
})
