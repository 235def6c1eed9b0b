/*
 * Puts samples of many kinds into the workspace of a task, one after another, and opens each in
 * the preview. The same run is made for a local and for a cloud task. Names that end in an error
 * are gathered rather than thrown, so that one run tells of all of them.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { makeSamples } from '../samples/makeSamples'
import { useFilesPanel } from '../support/filesPanel'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat } = useChatProgram()
const panel = useFilesPanel(() => inUse.program.page)

/** Where the files of the task lie that has a file of this name. */
function findWorkspace(name: string): string {
  // Takes the first path that ends with the name, so the name must be one that ends no other path.
  const { home } = inUse.workplace
  const files = readdirSync(home, { recursive: true, encoding: 'utf8' })
  return path.join(home, path.dirname(files.find((file) => file.endsWith(name))!))
}

test.each(['local', 'cloud'])('files of all kinds open in a %s task', async (place) => {
  const { page } = inUse.program
  await chat.newTask()
  if (place === 'cloud') await chat.chooseCloud()
  await chat.say(`新建 ${place}.first.txt 内容：甲`)
  await panel.previews('甲')
  const workspace = findWorkspace(`${place}.first.txt`)
  const failed: string[] = []
  for (const [name, content] of Object.entries(await makeSamples())) {
    const file = path.join(workspace, name)
    mkdirSync(path.dirname(file), { recursive: true })
    writeFileSync(file, content)
    await panel.follow(name)
    // The title alone could be there while the content still loads, so both conditions are asked
    // in one look.
    await page.waitForFunction(
      (title) =>
        document.querySelector('.task-space__preview-name')?.textContent === title &&
        !document.querySelector('.task-space .is-loading'),
      {},
      path.basename(name),
    )
    // This one is meant to fail. Its error is awaited, or the check below could come too early and
    // miss it.
    if (name === 'film.avi') await page.waitForSelector('.task-space .is-error')
    if (name === 'texts/old-page.html') {
      const frame = await page.waitForSelector('.task-space__preview-frame')
      // The frame may be replaced between two looks. A failed look counts as an empty heading, and
      // the poll tries again.
      const readHeading = async () =>
        (await frame!.contentFrame())!.$eval('h1', ({ textContent }) => textContent)
      await expect.poll(() => readHeading().catch(() => '')).toBe('中文')
    }
    if (await page.$('.task-space .is-error')) failed.push(name)
  }
  expect(failed).toEqual(['film.avi'])
})
