import { afterAll, expect, test } from 'vitest'
import { useFilesPanel } from '../support/filesPanel'
import { startModelService } from '../support/modelService'
import { useChatProgram } from '../support/useChatProgram'

const service = await startModelService()
afterAll(service.close)
Object.assign(process.env, {
  AGENT_MODEL_URL: service.baseURL,
  AGENT_MODEL_KEY: service.key,
  AGENT_MODEL: 'm',
})
const { inUse, chat } = useChatProgram()
const panel = useFilesPanel(() => inUse.program.page)

const PICTURE =
  '<svg xmlns="http://www.w3.org/2000/svg" width="90" height="90"><circle r="9"/></svg>'

const FILES = {
  'a%20b.md': 'copied as it is',
  '"报告" 100%.md': 'escaped',
  'C#.md': 'with a sign',
  Makefile: 'all: without an extension',
  'posters/One.md': 'in another case, and [back](../C%23.md)',
  'photo%20one.svg': PICTURE,
  'page.html': '<img src="photo%2520one.svg">',
}

const ANSWER = `[1](a%20b.md) [2](file:///workspace/%22%E6%8A%A5%E5%91%8A%22%20100%25.md) [3](C#.md)
[4](sandbox:/workspace/Makefile) [5](Posters/one.MD) [6](posters/) [7](page.html) ![](photo%20one.svg)`

test.each(['local', 'cloud'])(
  'links to files of a %s task open them, as agents write them',
  async (place) => {
    const { page } = inUse.program
    await chat.newTask()
    if (place === 'cloud') await chat.chooseCloud()
    const calls = Object.entries(FILES).map(([file_path, content]) => ({
      name: 'write',
      args: { file_path, content },
    }))
    service.replies.push({ calls }, { text: ANSWER })
    await chat.say(`Write files in a ${place} task`)
    const follow = (name: string) =>
      page.locator(`.sandbox-text-block a ::-p-text(${name})`).click()
    const shown = Object.values(FILES).slice(0, 5)
    await page.waitForSelector('.sandbox-text-block .md-image img')
    for (const [index, text] of shown.entries()) {
      await follow(String(index + 1))
      await panel.shows(text.split(' [')[0]!)
    }
    await page.locator('.task-space__preview-markdown a').click()
    await panel.shows(FILES['C#.md'])
    await follow('7')
    const frame = await panel.webPage()
    await frame.waitForFunction(() => document.images[0]!.naturalWidth > 0)

    // Nothing has told yet how the workspace calls its files.
    const close = () => panel.click('.task-space [data-action=close]')
    await close()
    await follow('5')
    await panel.shows('in another case')
    await close()
    const marked = page.waitForSelector('.task-space__item.is-focused')
    await follow('6')
    expect(await (await marked)!.evaluate((row) => (row as HTMLElement).title)).toBe('One.md')
  },
)
