/*
 * One cloud task produces sample files of many kinds, and each is opened in the files panel to see
 * that its preview has real content. Text-like files are checked by a piece of their text, while
 * pictures, media and a web page are checked by loading, playing and running them in the page. The
 * sample files have to exist first, so the message that makes them is sent before showsEveryKind
 * runs.
 */
import { expect, test } from 'vitest'
import { useFilesPanel } from '../support/filesPanel'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat } = useChatProgram()

const panel = useFilesPanel(() => inUse.program.page)

/**
 * Each file with a text that its preview must show. For the PDF this is the page counter, page 1
 * of 3; for the RTF and ZIP files it is merely the name of the kind.
 */
const SHOWN = {
  'plan.txt': '周三 定稿',
  'countdown.ts': 'function daysLeft',
  'visitors.csv': '143',
  'settings.json': '图书馆开放日',
  'invitation.rtf': 'RTF',
  'letter.doc': '亲爱的读者',
  'report.docx': '358 位读者',
  'budget.xlsx': '邀请函',
  'slides.pptx': '欢迎光临',
  'brochure.pdf': '1 / 3',
  'sources.zip': 'ZIP',
}

async function showsEveryKind(): Promise<void> {
  const { page } = inUse.program
  await page.setViewport({ width: 1400, height: 900 })
  for (const [file, text] of Object.entries(SHOWN)) {
    await panel.open(file)
    await panel.previews(text)
  }
  await panel.open('budget.xlsx')
  // The loop has seen the sheet that opens first; this checks that another sheet can be reached by
  // its tab.
  await panel.click('.task-space__sheet-tab[title="读者"]')
  await panel.previews('周一')
  for (const file of ['poster.svg', 'picture.png']) {
    await panel.open(file)
    await page.waitForFunction(
      (name) => {
        const picture = document.querySelector<HTMLImageElement>('.task-space__preview img')
        // The name guards against the picture opened before, which may still be in place. The
        // natural width stays 0 until an image has loaded.
        return picture?.src.includes(name) && picture.naturalWidth > 0
      },
      {},
      file,
    )
  }
  for (const [file, player] of [
    ['melody.wav', 'audio'],
    ['film.webm', 'video'],
  ] as const) {
    await panel.open(file)
    const element = await page.waitForSelector(`.task-space__preview ${player}`)
    const length = await element!.evaluate(async (media) => {
      // The promise of play settles once playback has begun, so the duration is known by then and
      // not NaN.
      await (media as HTMLMediaElement).play()
      return (media as HTMLMediaElement).duration
    })
    expect(length).toBeGreaterThan(1)
  }
  await panel.open('index.html')
  const frame = await panel.webPage()
  await frame.locator('button').click()
  // The click counts up to 1 only if the page's script runs; the heading's colour below shows that
  // its stylesheet was applied.
  await frame.waitForFunction('document.querySelector("output").value === "1"')
  const colour = await frame.$eval('h1', (heading) => getComputedStyle(heading).color)
  expect(colour).toBe('rgb(29, 140, 100)')
}

test('a task opens on the first file that it made, and shows every kind', async () => {
  await chat.chooseCloud()
  await chat.say('/play samples')
  // The test has opened no file at this point, so the preview must have come up by itself.
  await panel.previews('为开放日做一张 海报')
  await inUse.program.page.waitForFunction(
    () => document.querySelector<HTMLImageElement>('.markdown img')!.naturalWidth > 0,
  )
  await showsEveryKind()
})
