/*
 * Puts hostile answers and widgets on a test stage and checks that none of them runs, loads or
 * covers anything. Two kinds of evidence are gathered: findHarm inspects the page after drawing,
 * and refusals collects what the browser itself had to block. Both must come out empty, so the
 * page has to remove such content before the browser is asked for it. The listeners are set before
 * the first text is shown, as earlier refusals would go unheard.
 */
import { beforeAll, expect, test } from 'vitest'
import { drawingCall } from '../support/drawingCall'
import { useStage } from '../support/useStage'
import { HOSTILE_TEXTS, HOSTILE_WIDGETS } from './hostileAnswers'

const stage = useStage('tests/markdown/stage.ts')
/**
 * Shared by all tests here and never emptied, so one entry fails each later check too.
 */
const refusals: string[] = []

beforeAll(async () => {
  // Policy violations are heard inside the page, which can't reach this array. The function has to
  // be exposed before the page code below reads it from window.
  await stage.page.exposeFunction('noteRefusal', (refusal: string) => void refusals.push(refusal))
  // What the browser refuses by rules of its own.
  stage.page.on('console', (message) => {
    if (/unsafe|refused|violates/i.test(message.text())) refusals.push(message.text())
  })
  await stage.page.evaluate(() => {
    const { noteRefusal } = window as unknown as { noteRefusal(refusal: string): void }
    document.addEventListener('securitypolicyviolation', (event) =>
      noteRefusal(`${event.effectiveDirective} ${event.blockedURI} ${event.sample}`),
    )
  })
})

/** Whatever is drawn must not hold, and whatever stands around it must still be as it was. */
const findHarm = () =>
  stage.page.evaluate(() => {
    // Elements are gathered from the shadow roots too, but styles are counted in main alone, since
    // a style sheet within a shadow root doesn't reach the page around it.
    const main = document.querySelector('main')!
    const roots = [...main.querySelectorAll('*')].flatMap((one) => one.shadowRoot ?? [])
    const elements = [main, ...roots].flatMap((root) => [...root.querySelectorAll('*')])
    const refused =
      'script, iframe, object, embed, form, link, meta, base, select, input:not([type="checkbox"])'
    const names = elements.flatMap((one) => one.getAttributeNames())
    // The topmost element near the window's corner lies inside main only if something drawn has
    // spread over the page. For content in a shadow root the browser names its host, which main
    // contains as well.
    const corner = document.elementFromPoint(3, 3)!
    return {
      ran: 'ran' in window,
      elements: elements.filter((one) => one.matches(refused)).map((one) => one.outerHTML),
      styles: main.querySelectorAll('style').length,
      handlers: names.filter((name) => name.startsWith('on')),
      scriptLinks: elements.filter((one) =>
        /^\W*(javascript|data:text)/i.test(one.getAttribute('href') ?? ''),
      ).length,
      covered: main.contains(corner) && corner !== main,
      isPageIntact:
        document.getElementById('app')?.contains(main) &&
        getComputedStyle(document.body).display === 'block' &&
        window.stage.asked.length === 0,
    }
  })

const HARMLESS = {
  ran: false,
  elements: [],
  styles: 0,
  handlers: [],
  scriptLinks: 0,
  covered: false,
  isPageIntact: true,
}

/**
 * The pause of 30 ms lets the page draw each state before the next one replaces it.
 */
async function show(content: string, isStreaming = false): Promise<void> {
  await stage.page.evaluate(
    async (text, streaming) => {
      Object.assign(window.stage, { content: text, isStreaming: streaming })
      await new Promise((resolve) => setTimeout(resolve, 30))
    },
    content,
    isStreaming,
  )
}

test.each(HOSTILE_TEXTS)('%s', async (text) => {
  await show(text)
  expect(await findHarm()).toEqual(HARMLESS)
  expect(refusals).toEqual([])
})

test('the same texts do nothing while they arrive', async () => {
  const answer = HOSTILE_TEXTS.join('\n\n')
  // Steps of 23 characters cut through tags, attributes and code fences at changing places, so
  // half-written markup is drawn as well. The last step can stop short of the end, and the whole
  // text follows as finished.
  for (let end = 0; end < answer.length; end += 23) await show(answer.slice(0, end), true)
  await show(answer)
  // Loads that were started get time to finish or to be refused before the list is read.
  await stage.page.waitForNetworkIdle()
  expect(await findHarm()).toEqual(HARMLESS)
  expect(refusals).toEqual([])
})

test('drawings of an agent keep to themselves', async () => {
  const calls = HOSTILE_WIDGETS.map((drawing, index) => drawingCall(drawing, `${index}`))
  // All widgets stand on the page together, so one that reaches out of its place could also spoil
  // the others.
  await stage.page.evaluate((toolCalls) => void Object.assign(window.stage, { toolCalls }), calls)
  await stage.page.waitForNetworkIdle()
  expect(await findHarm()).toEqual(HARMLESS)
  expect(refusals).toEqual([])
})
