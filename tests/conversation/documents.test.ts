/*
 * Has an agent read a Word document, a spreadsheet and a PDF, first in a task at its default place
 * and then in the cloud, with one program and one conversation view for both rounds. Each round
 * first plays the samples into its task, because the later messages name files in that folder.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { useChat } from '../support/chat'
import { enterApplication } from '../support/enterApplication'
import { launchProgram } from '../support/launchProgram'
import { removeFolder } from '../support/removeFolder'
import { createKillableServices } from '../trials/killableServices'

const home = mkdtempSync(path.join(tmpdir(), 'crv-documents-'))
const services = await createKillableServices(path.join(home, 'services'))
const program = await launchProgram({ home, services })
const { page } = program
const chat = useChat(() => page)
// The folder goes last, since the program and the services keep their data in it.
afterAll(async () => {
  await program.kill()
  await services.kill()
  await removeFolder(home)
})

test('agents on this machine and in the cloud read what the user keeps in documents', async () => {
  await page.setViewport({ width: 1400, height: 4000 })
  await enterApplication(page, { home, services, said: services.said })
  // The first entry does nothing and so leaves the new task where it starts.
  for (const choosePlace of [async () => {}, chat.chooseCloud]) {
    await chat.newTask()
    await choosePlace()
    await chat.say('/play samples')
    await expect.poll(chat.turns).toHaveLength(1)
    await chat.say('Read samples/report.docx')
    // There is one pattern for each turn so far, so earlier answers are checked again.
    await chat.shows(/samples/, /358 位读者/)
    await chat.say('Read samples/budget.xlsx')
    await chat.shows(/samples/, /358/, /海报 \| 20/)
    await chat.say('Read samples/brochure.pdf')
    await chat.shows(/samples/, /358/, /海报/, /Page 3.*设计/s)
  }
})
