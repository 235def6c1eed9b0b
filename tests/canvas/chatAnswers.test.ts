/*
 * Answers an agent's questions, allows its command, and turns its reviews and questions into cards
 * on the board, once in Chinese and once in English. Both languages run the same two tests with
 * their own table of labels and patterns. The board is read twice over: as the page draws it, and
 * as its data through readBoards().
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { useCanvasChat } from '../support/canvasChat'
import { dragTo } from '../support/dragTo'
import { layOutCanvas, openCanvas } from '../support/openCanvas'
import { speak } from '../support/speak'
import { useChatProgram } from '../support/useChatProgram'
import { readBoards } from './readBoards'

const { inUse, start } = useChatProgram()
const page = () => inUse.program.page
const chat = useCanvasChat(page)
const click = (text: string) => page().locator(`.canvas-chat button ::-p-text(${text})`).click()
const DEVELOP = '.vue-flow__node-container ::-p-text(Develop)'
/** The reviews and questions on the board, by what they say. */
const cards = () =>
  page().$$eval('.ai-card', (all) => all.map((card) => card.textContent.replace(/\s+/g, ' ')))

/**
 * The patterns for the chat carry the s flag, as turns may have several lines. Those in onBoard
 * need none after cards() has joined the lines, but their order matters: it is the sorted order of
 * the cards.
 */
const CHINESE = {
  language: 'zh',
  locale: 'zh-CN',
  skipAll: '全部跳过',
  allow: '允许一次',
  allowed: /已允许/,
  expert: '沐舟',
  needsExpert: '请先选择专家',
  review: '专家点评',
  insight: '问题洞察',
  reviewed: /看看.*沐舟.*专家点评.*1\. 主次先分开/s,
  asked: /问题洞察.*1\. 如何在/s,
  onBoard: [/专家点评.*发展.*沐舟.*主次先分开/, /问题洞察.*发展.*如何在.*如何在/],
} as const

const ENGLISH = {
  language: 'en',
  locale: 'en-US',
  skipAll: 'Skip all',
  allow: 'Allow once',
  allowed: /Allowed/,
  expert: 'Mu Zhou',
  needsExpert: 'Pick an expert',
  review: 'Expert review',
  insight: 'Question insight card',
  reviewed: /看看.*Mu Zhou.*Expert review.*1\. Let one of them lead/s,
  asked: /Insight.*1\. How might we/s,
  onBoard: [/Expert review.*Develop.*Mu Zhou.*Let one of/, /Insight.*Develop.*How.*How/],
} as const

// The language chooses the sample canvas and the locale the words of the program, so both have to
// change together.
describe.each([CHINESE, ENGLISH])('in $locale', ({ language, locale, ...texts }) => {
  beforeAll(() => speak(page(), locale))

  async function openNew(): Promise<number> {
    const id = await layOutCanvas(page(), inUse.workplace, { language })
    await openCanvas(page(), id)
    return id
  }

  test('an agent on this machine asks, is answered or not, and gets leave for a command', async () => {
    const id = await openNew()
    await chat.say('/play question')
    await click('简约')
    await chat.shows(/收到/)
    await chat.say('/play question')
    // The question is passed over this time, and the agent must still go on and say that nothing
    // was decided.
    await page().locator(`.ask-user-panel [aria-label="${texts.skipAll}"]`).click()
    await chat.shows(/收到/, /先不决定/)
    await chat.say('/play command:echo:ready')
    await click(texts.allow)
    await chat.shows(/收到/, /先不决定/, texts.allowed)
    await inUse.program.quit()
    await start()
    await openCanvas(page(), id)
    // After the restart the last turn is known by the word "ready" and no longer by the leave that
    // was given.
    await chat.shows(/收到/, /先不决定/, /ready/)
  })

  test('an expert reviews and questions are found, as cards that can be put onto the board', async () => {
    await openNew()
    await page().locator(DEVELOP).click()
    await chat.askFor(texts.review)
    await chat.say('看看')
    // A review without an expert is not sent. The message stays in the composer, so inviting one
    // and sending again is enough.
    await page().waitForSelector(`.toast ::-p-text(${texts.needsExpert})`)
    await chat.invite(texts.expert)
    await chat.sendAgain()
    await chat.shows(texts.reviewed)
    // The sample board has cards of its own, so the new ones are counted from here.
    const before = await cards()
    await dragTo(page(), '.canvas-card--critique', DEVELOP)
    await expect.poll(cards).toHaveLength(before.length + 1)
    await chat.askFor(texts.insight)
    await chat.say('继续')
    await chat.shows(texts.reviewed, texts.asked)
    // A card that is dragged earlier takes along only what has been written by then.
    await chat.hasAnswered()
    await dragTo(page(), '.canvas-card--question', DEVELOP)
    await expect.poll(cards).toHaveLength(before.length + 2)
    // Takes the cards behind the old ones, which holds as long as new cards are added at the end.
    const added = (await cards()).slice(before.length)
    const expected = texts.onBoard.map((text) => expect.stringMatching(text))
    expect(added.toSorted()).toEqual(expected)
    const stages = async () => {
      const [board] = await readBoards(page())
      // The last two nodes are the two cards just dropped, and both must belong to the stage they
      // were dropped on.
      return board!.nodes.slice(-2).map(({ stage }) => stage)
    }
    await expect.poll(stages).toEqual(['double_diamond:develop', 'double_diamond:develop'])
    await page().reload()
    await page().waitForSelector('.canvas-editor[data-ready=true]')
    // Sorted on both sides, since a reload may draw the cards in another order.
    expect((await cards()).toSorted()).toEqual([...before, ...added].toSorted())
  })
})
