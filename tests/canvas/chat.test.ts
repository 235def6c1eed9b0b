/*
 * Holds conversations beside a canvas, on this machine and in the cloud, and follows them through
 * stops, restarts, failures and changes of account. Two chats are driven in the same program:
 * "chat" is the one of a canvas and "task" the one of an ordinary task, and some tests check that
 * they do not mix. The patterns given to shows() stand for the turns in their order, and without
 * patterns the conversation must be empty. Messages that begin with /play tell the practice agent
 * what to do.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { useCanvasChat } from '../support/canvasChat'
import { dropFiles } from '../support/dropFiles'
import { enterApplication } from '../support/enterApplication'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, start, chat: task } = useChatProgram()
const page = () => inUse.program.page
const faults = () => inUse.workplace.services.faults
const chat = useCanvasChat(page)
const click = (text: string) => page().locator(`.canvas-chat button ::-p-text(${text})`).click()
const DEVELOP = '.vue-flow__node-container ::-p-text(Develop)'
const open = (id: number) => openCanvas(page(), id)

/** A canvas that nobody has talked about yet, in view. */
async function openNew(): Promise<number> {
  const id = await layOutCanvas(page(), inUse.workplace)
  await open(id)
  return id
}

// Keeps a fault that was not used up from meeting the next test.
afterEach(() => faults().reset())

test('a conversation in the cloud is stopped, goes on at once, is repeated, and outlives a restart', async () => {
  const id = await openNew()
  await chat.chooseCloud()
  // The selected stage goes along with the message, and the answer must name it together with the
  // canvas and its three materials.
  await page().locator(DEVELOP).click()
  await page().waitForSelector('.chat-workspace__stage ::-p-text(发展)')
  await chat.say('你好')
  await chat.shows(/你好.*画布：社区阅读角.*阶段：发展.*素材：3/s)
  // A minute is far longer than the test waits, so the answer is surely still running when it is
  // stopped.
  await chat.say('/play slow:60000')
  await chat.shows(/你好/, /\.\.\./)
  await chat.stop()
  await chat.say('/play text:1x1')
  await chat.shows(/你好/, /\.\.\./, /1x1.*0/s)
  // The last button belongs to the newest answer. Repeating adds a turn and keeps the old one, so
  // the same pattern stands twice in the list.
  await (await page().$$('.chat-workspace [aria-label=重新生成]')).at(-1)!.click()
  const turns = [/你好.*素材：3/s, /\.\.\./, /1x1.*0/s, /1x1.*0/s]
  await chat.shows(...turns)

  await inUse.program.quit()
  await start()
  await open(id)
  await chat.shows(...turns)
  // After the restart the place is fixed: the choice still says cloud and can no longer be
  // changed.
  await page().waitForSelector('.chat-workspace .choice:disabled ::-p-text(云端任务)')
  await chat.say('/play text:1x1')
  await chat.shows(...turns, /1x1.*0/s)
  await chat.hasAnswered()
  // Of notes and cards a past has only the names.
  await (await page().$$('.chat-workspace [aria-label=重新生成]'))[0]!.click()
  // The repeated message begins with the texts of the notes and cards themselves, so they were put
  // in again from the board.
  const repeated = /^五片玻璃.*边界还不够清楚.*你好.*素材：3/s
  await chat.shows(...turns, /1x1.*0/s, repeated)
  // A toast would mean that something could not be found or repeated.
  expect(await page().$('.toast')).toBeNull()
})

test('each message reaches the agent of its own canvas, also after another one could not start', async () => {
  const first = await openNew()
  await chat.chooseCloud()
  await chat.say('第一块画布')
  await chat.shows(/第一块画布.*练习助手/s)
  const second = await openNew()
  await chat.shows()
  await chat.chooseCloud()
  // Fails one start and no more, so the retry below gets through.
  faults().set({ status: { path: '/zobrin/canvas/v1/runtime', status: 503, times: 1 } })
  await chat.say('第二块画布')
  await page().waitForSelector('.canvas-chat .error-block')
  // A message that could not be sent is back in the composer, from where sendAgain() sends it.
  expect(await chat.typed()).toBe('第二块画布')
  await click('重试')
  await chat.sendAgain()
  await chat.shows(/第二块画布.*练习助手/s)
  // Going back and forth shows that each canvas has kept its own agent, although the second one
  // started late.
  await open(first)
  await chat.say('又是第一块')
  await chat.shows(/第一块画布/, /又是第一块.*练习助手/s)
  await open(second)
  await chat.say('又是第二块')
  await chat.shows(/第二块画布/, /又是第二块.*练习助手/s)
})

test('while the backend is away nothing is lost, and retrying brings the conversation back', async () => {
  const id = await openNew()
  await chat.chooseCloud()
  await chat.say('记住这句话')
  await chat.shows(/记住这句话.*练习助手/s)
  await chat.hasAnswered()
  // The canvas is left before the reload, so the page starts without it and has to fetch the
  // conversation when it is opened.
  await page().evaluate(() => void (location.hash = '/'))
  await page().waitForSelector('.home')
  await page().reload()
  await page().waitForSelector('.home')
  faults().set({ status: { path: '/zobrin/canvas/v1/runtime', status: 503, times: 99 } })
  await open(id)
  await page().waitForSelector('.canvas-chat .error-block')
  faults().reset()
  await click('重试')
  await chat.shows(/记住这句话.*练习助手/s)
})

test('whoever signs in during an answer gets neither its canvas nor its agent', async () => {
  await openNew()
  await chat.chooseCloud()
  // The answer must still be running when the account changes.
  await chat.say('/play slow:60000')
  await chat.shows(/\.\.\./)
  await enterApplication(page(), inUse.workplace, '13800000002')
  await page().waitForSelector('.new-canvas')
  await openNew()
  await chat.chooseCloud()
  await chat.say('只给我')
  // The anchor makes this message the start of the first turn, so nothing of the other account's
  // conversation stands before it.
  await chat.shows(/^只给我.*练习助手/s)
  await chat.hasAnswered()
  // Signs the first user in again, whom the tests after this one count on.
  await enterApplication(page(), inUse.workplace)
})

test.each(['local', 'cloud'])(
  'a task and a canvas that both answer (%s) keep to themselves',
  async (place) => {
    await task.newTask()
    if (place === 'cloud') await task.chooseCloud()
    // By which the task is found again.
    const request = `/play slow:${place === 'cloud' ? 15_000 : 15_001}`
    await task.say(request)
    await task.shows(/\.\.\./)
    await openNew()
    await chat.shows()
    if (place === 'cloud') await chat.chooseCloud()
    await chat.invite('沐舟')
    await chat.say('只在画布上')
    // The lookahead refuses a run of four dots, which would be the task's answer showing up on the
    // canvas.
    await chat.shows(/^(?!.*\.{4}).*只在画布上.*沐舟.*练习助手/s)
    await chat.hasAnswered()
    await task.openTask(request)
    // The other way round: the task must have gone on with its dots and know neither the canvas
    // nor its expert.
    await task.shows(/^(?!.*(画布|沐舟)).*\.{9}/s)
    expect(await page().$('.expert-chip')).toBeNull()
    // The button is a stop button while the answer runs. The next message waits until it sends
    // again.
    await page().waitForSelector('.app-prompt-input__send:not([class*="--stop"])')
    await task.say('只在任务里')
    await task.shows(/\.{9}/, /^(?!.*(画布|沐舟)).*只在任务里.*练习助手/s)
  },
)

test('whoever leaves is not held up any longer once the answer has ended', async () => {
  await openNew()
  // Eight seconds leave time to press the back button while the answer is still running.
  await chat.say('/play slow:8000')
  await chat.shows(/\.\./)
  await page().click('[data-test=canvas-back]')
  await page().waitForSelector('[role=dialog]', { visible: true })
  // Nobody touches the dialog. The list has to appear by itself when the answer ends.
  await page().waitForSelector('.new-canvas')
  await page().waitForSelector('[role=dialog]', { hidden: true })
})

test.each(['cloud', 'local', 'cloud, chosen after them'])(
  'files are picked, dropped and pasted, and reach the agent (%s)',
  async (place) => {
    const brief = path.join(inUse.workplace.home, 'brief.md')
    const poster = path.join(inUse.workplace.home, 'poster.svg')
    writeFileSync(brief, 'A poster')
    writeFileSync(poster, '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"/>')
    await openNew()
    // In the third case the files are attached first and the place is changed afterwards, so they
    // have to move along.
    if (place === 'cloud') await chat.chooseCloud()
    await (await page().$('.canvas-chat > input[type=file]'))!.uploadFile(brief)
    await expect.poll(chat.chips).toEqual(['brief.md'])
    await dropFiles(page(), '.learning-input', [poster])
    await expect.poll(chat.chips).toEqual(['brief.md', 'poster.svg'])
    // The clipboard is filled in the page, because a DataTransfer cannot be handed over from the
    // test.
    await page().$eval(chat.editor, (editor) => {
      const clipboardData = new DataTransfer()
      clipboardData.items.add(new File(['Pasted'], 'pasted.txt', { type: 'text/plain' }))
      const init = { clipboardData, bubbles: true, cancelable: true }
      editor.dispatchEvent(new ClipboardEvent('paste', init))
    })
    await expect.poll(chat.chips).toEqual(['brief.md', 'poster.svg', 'pasted.txt'])
    if (place === 'cloud, chosen after them') {
      // The picture below the pointer lies large over the choice.
      await page().mouse.move(0, 0)
      await page().waitForSelector('.hover-card', { hidden: true })
      await chat.chooseCloud()
    }
    await chat.say('收到了吗')
    // The sizes show that the contents arrived: "A poster" has 8 bytes and "Pasted" has 6.
    await chat.shows(/收到了吗.*收到的附件.*brief\.md.*8 B.*poster.*图片.*pasted\.txt.*6 B/s)
    expect(await chat.chips()).toEqual([])
    await chat.hasAnswered()
  },
)

test.each(['here', 'in the cloud'])(
  'a picture that the agent of a canvas made %s shows in its answer',
  async (place) => {
    // The task that was looked at last has no such file.
    await task.newTask()
    await task.say('/play text:1x1')
    await task.shows(/1x1.*0/s)
    await openNew()
    if (place !== 'here') await chat.chooseCloud()
    await chat.say('/play artifact markdown')
    // Waits for the image element itself, as the label alone could stand there without a picture.
    await page().waitForSelector('.canvas-chat .md-image [aria-label="poster.svg"] img')
    await chat.hasAnswered()
  },
)
