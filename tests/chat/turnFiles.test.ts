/*
 * Checks which files the page credits to each turn, in the cards below the turns, their count and
 * the artifact list. A scripted model service stands behind the agent, so work sets the replies,
 * sends a message and waits for the answer. After that shows compares the page with one list of
 * paths for each turn, and keeps does so again after a reload and a restart. A turn keeps a file
 * while it lies where that turn left it, so the expected lists of earlier turns shrink when a
 * later command moves or deletes something.
 */
import { mkdtempSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { commandTool } from '../../agent'
import { makeSamples } from '../../agent/practice/samples'
import { useComposer } from '../support/composer'
import { useFilesPanel } from '../support/filesPanel'
import { startModelService } from '../support/modelService'
import { useChatProgram } from '../support/useChatProgram'

// The services' own agent runs no commands, as agents in the cloud do.
vi.mock(import('../../services/agentHost/cloudTools'), async (importActual) => {
  const { createCloudTools } = await importActual()
  return {
    createCloudTools: (skills, searchUrl) => [
      ...createCloudTools(skills, searchUrl),
      commandTool({
        cwd: path.join(skills, '../../../workspace'),
        env: process.env,
        secrets: () => [],
        // Resolves without asking, unlike the approvals on the page that allowCommands has to
        // click.
        allow: async () => {},
      }),
    ],
  }
})

const service = await startModelService()
afterAll(service.close)
const SAMPLES = mkdtempSync(path.join(os.tmpdir(), 'samples-'))
const samples = await makeSamples()
for (const name of ['report.docx', 'budget.xlsx', 'brochure.pdf', 'picture.png'])
  writeFileSync(path.join(SAMPLES, name), samples[name]!)
// Set before useChatProgram is called; the scripted commands find the sample files through
// $SAMPLES.
Object.assign(process.env, {
  SAMPLES,
  AGENT_MODEL_URL: service.baseURL,
  AGENT_MODEL_KEY: service.key,
  AGENT_MODEL: 'scripted',
})

const { inUse, chat, start } = useChatProgram()
const panel = useFilesPanel(() => inUse.program.page)

/** Lets agents on this machine run what they want to. */
const allowCommands = () =>
  inUse.program.page.evaluate(() => {
    // Takes the first waiting approval at each change of the page; the click changes the page
    // again, which brings the next one. The observer lives in the page and is lost with it, so
    // keeps installs a new one after its reload and restart.
    const allow = () =>
      document.querySelector<HTMLElement>('.approval-block.is-waiting button')?.click()
    new MutationObserver(allow).observe(document, { subtree: true, childList: true })
  })

/** Names of the files below each turn, and how many there are in all. */
const cards = () =>
  inUse.program.page.$$eval('[data-turn-id]', (turns) =>
    turns.map((turn) => {
      const all = [...turn.querySelectorAll<HTMLElement>('.artifact-slot-panel li button')]
      const count = turn.querySelector('.artifact-slot-panel__links button')?.textContent
      // The titles are sorted because the order of the cards is not under test, and namesOf sorts
      // the expected names in the same way.
      return { names: all.map(({ title }) => title).toSorted(), count }
    }),
  )

const listed = () =>
  inUse.program.page.$$eval('[data-role="artifact-list"] .task-space__item', (rows) =>
    rows.map((row) => row.getAttribute('title')).toSorted(),
  )

const namesOf = (files: Iterable<string>) =>
  [...files].map((file) => path.basename(file)).toSorted()

/** Cards, counts and the list have the files of each turn, and no others. */
async function shows(turns: string[][]): Promise<void> {
  // A path in several turns counts once, and each turn shows the total. After the second turn of
  // the long test below, the plan stands in both lists, so six entries make five files and both
  // turns show (5).
  const files = new Set(turns.flat())
  const count = expect.stringContaining(`(${files.size})`)
  await expect.poll(cards).toEqual(turns.map((turn) => ({ names: namesOf(turn), count })))
  await panel.tab('artifact')
  await expect.poll(listed).toEqual(namesOf(files))
}

/** The same after the page was loaded anew, and after a restart. */
async function keeps(title: string, turns: string[][]): Promise<void> {
  await shows(turns)
  await inUse.program.page.reload()
  await shows(turns)
  await inUse.program.quit()
  await start()
  // The reload came back to the task by itself, but a new program needs it opened by its title,
  // which is the first message.
  await chat.openTask(title)
  await shows(turns)
  await allowCommands()
}

/** What the agent runs, and says in the end. */
async function work(message: string, command: string, answer: string, plan?: string) {
  // PLAN is declared further down, which works because work first runs after the whole module was
  // evaluated.
  const write = { name: 'write', args: { file_path: PLAN, content: plan } }
  // One reply is used for each request to the model: first the tool calls, with the plan written
  // before the command runs, then the closing text.
  service.replies = [
    { calls: [...(plan ? [write] : []), { name: 'bash', args: { command } }] },
    { text: answer },
  ]
  await chat.say(message)
  // Six characters are enough, First: for the first answer, and they stop before its backticks,
  // which may not reach the page as text.
  await inUse.program.page.waitForSelector(`::-p-text(${answer.slice(0, 6)})`)
}

async function opens(turn: number, name: string, text: string): Promise<void> {
  // The callback runs in the page and cannot see turn and name, so both are passed as arguments.
  // Of two cards with the same title, the first is clicked.
  await inUse.program.page.evaluate(
    (index, title) => {
      const place = document.querySelectorAll('[data-turn-id]')[index]!
      const all = [...place.querySelectorAll<HTMLElement>('.artifact-slot-panel li button')]
      all.find((card) => card.title === title)!.click()
    },
    turn,
    name,
  )
  await panel.previews(text)
}

/**
 * The names are full of characters that links, selectors or shells treat specially: a hash,
 * spaces, both kinds of quotes, an at sign, an emoji, and %20, which turns into a space if the
 * name is decoded once too often.
 */
const PLAN = '#1 计划.md'
const DOCUMENT = '报告 "一".docx'
const TABLE = "it's 50%20off.xlsx"
const LEAFLET = 'a@b 🎨.pdf'
const COVER = '封面.png'
const COPIES = {
  'report.docx': DOCUMENT,
  'budget.xlsx': TABLE,
  'brochure.pdf': LEAFLET,
  'picture.png': COVER,
}

test.each(['local', 'cloud'])('a %s task has the files that its turns made', async (place) => {
  const title = `Make a ${place} one`
  await chat.newTask()
  if (place === 'cloud') await chat.chooseCloud()
  await allowCommands()
  // The target stands in double quotes, so the quotes in a name need a backslash: 报告 "一".docx is
  // passed as 报告 \"一\".docx.
  const copy = Object.entries(COPIES).map(
    ([from, to]) => `cp "$SAMPLES/${from}" "成果 1/${to.replaceAll('"', '\\"')}"`,
  )
  // The command ends with status 1 after the copies are made, so files of a failed command have to
  // show as well.
  await work(title, `mkdir "成果 1"; ${copy.join('; ')}; exit 1`, 'First: `成果 1`', '第一稿')
  const made = [DOCUMENT, TABLE, LEAFLET, COVER].map((name) => `成果 1/${name}`)
  await keeps(title, [[PLAN, ...made]])
  await opens(0, DOCUMENT, '358 位读者')
  await opens(0, TABLE, '邀请函')
  await opens(0, LEAFLET, '1 / 3')

  // This file of the user's is in none of the lists expected below, although it lies in the same
  // task.
  await panel.write('mine.md', 'Of the user')
  const move = `mv "成果 1" 终稿 && cp "终稿/${LEAFLET}" . && rm 终稿/${COVER}`
  await work('Tidy up', move, `Second: 终稿/ and ${LEAFLET}`, '第二稿')
  const tidied = [PLAN, LEAFLET, ...[DOCUMENT, TABLE, LEAFLET].map((name) => `终稿/${name}`)]
  // The move takes the documents from the first turn and gives them to the second. The plan
  // belongs to both, as the second turn wrote it again at the same path.
  await keeps(title, [[PLAN], tidied])

  // Unpacking with tar restores the old modification times, so these files look older than the
  // turn that made them. The table is deleted after it was packed: it leaves the second turn but
  // is among the unpacked files of the third.
  const unpack = `tar -cf 全部.tar 终稿 && mkdir 解开 && tar -xf 全部.tar -C 解开 && rm 终稿/*.xlsx`
  await work(
    'Pack it',
    `${unpack} && printf 旧稿 > "解开/${PLAN}"`,
    'Third: 全部.tar, unpacked in 解开',
  )
  const unpacked = [DOCUMENT, TABLE, LEAFLET].map((name) => `解开/终稿/${name}`)
  await keeps(title, [
    [PLAN],
    tidied.filter((file) => file !== `终稿/${TABLE}`),
    ['全部.tar', `解开/${PLAN}`, ...unpacked],
  ])
  // Two files now have the name of the plan, and each card has to open the one of its own turn:
  // the old draft in 解开, and the second draft at the top.
  await opens(2, PLAN, '旧稿')
  await opens(1, PLAN, '第二稿')
  await opens(2, DOCUMENT, '358 位读者')
})

const named = async (turn: number) => (await cards())[turn]!.names

test('new documents show beside thousands of other files, and what the user saves does not', async () => {
  const documents = ['one.md', 'two.md', 'three.md']
  await chat.newTask()
  await allowCommands()
  // Makes 2100 empty files before the three documents, which must not be lost behind them.
  const unpack = 'mkdir icons && cd icons && seq 2100 | xargs touch && cd ..'
  await work('Unpack', `${unpack} && touch ${documents.join(' ')}`, 'Unpacked')
  await expect.poll(() => named(0)).toEqual(expect.arrayContaining(documents))
  await panel.write('mine.md', 'Of the user')
  await work('Draw', 'mkdir art && touch four.md art/drawn.md', 'Drawn')
  // An exact match, so neither the user's mine.md nor the icons of the turn before may appear
  // here.
  await expect.poll(() => named(1)).toEqual(['drawn.md', 'four.md'])
})

test('cards follow files that the user moves, and go with those that they remove', async () => {
  await chat.newTask()
  await allowCommands()
  await work('Draw', 'mkdir art && printf 画 > art/drawn.md && touch removed.md', 'Drawn')
  await expect.poll(() => named(0)).toEqual(['drawn.md', 'removed.md'])
  const tasks = path.join(inUse.program.userData, 'tasks')
  const files = readdirSync(tasks, { recursive: true, encoding: 'utf8' })
  // The test does not know the folder of the task, so it finds it by removed.md, which the command
  // put at its top.
  const folder = path.join(tasks, path.dirname(files.find((file) => file.endsWith('removed.md'))!))
  renameSync(path.join(folder, 'art'), path.join(folder, 'final'))
  rmSync(path.join(folder, 'removed.md'))
  // The files were changed outside the program; the focus event acts as the user's return to the
  // window.
  await inUse.program.page.evaluate(() => void window.dispatchEvent(new Event('focus')))
  await expect.poll(() => named(0)).toEqual(['drawn.md'])
  // The card has the same name before and after the move, so only opening it proves that it leads
  // to the new folder.
  await opens(0, 'drawn.md', '画')
})

test.each(['local', 'cloud'])(
  'a %s task shows what became of a file that the user sent',
  async (place) => {
    const draft = path.join(SAMPLES, 'draft.md')
    writeFileSync(draft, '初稿')
    await chat.newTask()
    if (place === 'cloud') await chat.chooseCloud()
    await (await useComposer(inUse.program.page)).drop(draft)
    const write = { name: 'write', args: { file_path: 'draft.md', content: '改好的稿子' } }
    service.replies = [{ call: write }, { text: 'Improved' }]
    await chat.say('Improve it')
    // The agent wrote to the name of the file that was sent, and one card, not two, has to come of
    // it.
    await shows([['draft.md']])
    await opens(0, 'draft.md', '改好的稿子')
  },
)
