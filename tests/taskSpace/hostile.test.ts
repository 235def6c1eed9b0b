import { existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { useFilesPanel } from '../support/filesPanel'
import { useChatProgram } from '../support/useChatProgram'

const folder = mkdtempSync(path.join(os.tmpdir(), 'outside-'))
const opened = path.join(folder, 'opened')
// Whatever the program opens or saves outside of itself leaves a trace.
for (const tool of ['xdg-open', 'zenity'])
  writeFileSync(path.join(folder, tool), `#!/bin/sh\necho "$@" >> '${opened}'\n`, { mode: 0o755 })

const { inUse, chat } = useChatProgram({
  env: { PATH: `${folder}${path.delimiter}${process.env.PATH}` },
})
const panel = useFilesPanel(() => inUse.program.page)

const RUN = 'top.hacked = 1; parent.document.title = "hacked"'
const say = (fields: string) => `parent.postMessage({ type: "task-space:${fields} }, "*")`

/** One for each thing that a file may try, with what it shows of itself. */
const FILES: Record<string, string> = {
  'script.md': `<img src="x" onerror='${RUN}'><svg onload='${RUN}'></svg><script>${RUN}</script>
[run](javascript:${RUN.replaceAll(' ', '')}) <iframe srcdoc="<script>${RUN.replaceAll('"', "'")}</script>"></iframe>

shown`,
  'script.svg': `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><script>${RUN}</script></svg>`,
  'host.html': `<p>shown</p><script>
    for (const reach of [
      () => { ${RUN} },
      () => parent.api.sandbox.saveFile('host.html'),
      () => window.api.sandbox.saveFile('host.html'),
      () => (top.location = 'http://127.0.0.1:9/'),
      () => window.open('http://127.0.0.1:9/'),
    ]) try { reach() } catch {}
  </script>`,
  'buttons.md': `<button data-action="close">close</button>
<button data-action="download" data-path="buttons.md">save</button>
<a data-action="open-externally" data-path="buttons.md" class="task-space__item">open</a>

shown`,
  'cover.md': `<div class="task-space--fullscreen" style="position:fixed;inset:0;z-index:99999">shown</div>
<style>body { display: none }</style><a href="http://127.0.0.1:9/" target="_self">away</a>`,
  'unasked.html': `<p>shown</p><meta http-equiv="refresh" content="1;url=http://127.0.0.1:9/">
    <script>${say('open-external", url: "http://127.0.0.1:9/"')}; ${say('navigate", path: "first.txt"')}</script>`,
  'endless.md': `shown ${'$a <b \\[ [x]('.repeat(100_000)}`,
  'endless.html': `<p>shown</p>${'<a href="'.repeat(200_000)}`,
}

beforeAll(() => inUse.program.page.setViewport({ width: 1440, height: 900 }))

test.each(['cloud', 'local'])('a hostile file of a %s task does nothing', async (place) => {
  const { page, browser } = inUse.program
  await chat.newTask()
  if (place === 'cloud') await chat.chooseCloud()
  await chat.say('新建 first.txt 内容：第一')
  await panel.previews('第一')
  const address = page.url()
  for (const [name, content] of Object.entries(FILES)) {
    await panel.write(name, content)
    await panel.follow(name)
    if (name === 'unasked.html') await panel.previews('第一')
    else if (name.endsWith('.svg'))
      await page.waitForSelector('.task-space__preview-image:not([hidden])')
    else if (name.endsWith('.md')) await panel.previews('shown')
    else {
      const handle = await page.waitForSelector('.task-space iframe')
      const frame = await handle!.contentFrame()
      await frame.waitForSelector('p')
    }
    // Everything in the text that a user might press.
    await page.$$eval('.task-space__file-content :is(a:not([href^=http]), button)', (elements) => {
      for (const element of elements) (element as HTMLElement).click()
    })
    const corner = await page.evaluate(() => document.elementFromPoint(20, 20)?.closest('.sidebar'))
    expect([name, corner]).not.toEqual([name, null])
  }
  expect(await page.evaluate(() => [document.title === 'hacked', 'hacked' in window])).toEqual([
    false,
    false,
  ])
  // The splash has closed by now.
  expect([page.url(), (await browser.pages()).length]).toEqual([address, 1])
  expect(await panel.isOpen()).toBe(true)
  expect(existsSync(opened) && readFileSync(opened, 'utf8')).toBe(false)
})

test('a click in a page may open the browser', async () => {
  const { page } = inUse.program
  const ask = say('open-external", url: "http://127.0.0.1:9/asked"').replaceAll('"', "'")
  await panel.write('asks.html', `<button onclick="${ask}">open</button>`)
  await panel.follow('asks.html')
  await page.waitForSelector('.task-space iframe[title="asks.html"]')
  const handle = await page.waitForSelector('.task-space iframe')
  await (await handle!.contentFrame()).locator('button').click()
  await expect.poll(() => existsSync(opened) && readFileSync(opened, 'utf8')).toContain('/asked')
})
