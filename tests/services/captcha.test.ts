import { beforeEach, expect, test } from 'vitest'
import { useProgram } from '../support/useProgram'

const own = useProgram({ signedIn: false })

interface Result {
  ret: number
  ticket: string
  randstr: string
}
type Captcha = new (appId: string, done: (result: Result) => void) => { show(): void }

beforeEach(async () => {
  own.workplace.services.faults.reset()
  await own.program.page.evaluate(async (origin) => {
    const script = document.createElement('script')
    script.src = `${origin}/captcha/captcha.js`
    await new Promise((resolve, reject) => {
      Object.assign(script, { onload: resolve, onerror: reject })
      document.head.append(script)
    })
    const { VantorCaptcha } = window as unknown as { VantorCaptcha: Captcha }
    const outcome = new Promise((resolve) => new VantorCaptcha('app', resolve).show())
    Object.assign(window, { outcome })
  }, own.workplace.services.origin)
})

const outcome = () =>
  own.program.page.evaluate(() => (window as unknown as { outcome: Promise<Result> }).outcome)

const SLIDER = '>>> input[type=range]'

async function drag(share: number) {
  const { page } = own.program
  const { x, y, width, height } = (await (await page.waitForSelector(SLIDER))!.boundingBox())!
  const [start, middle] = [x + height / 2, y + height / 2]
  await page.mouse.move(start, middle)
  await page.mouse.down()
  await page.mouse.move(start + (width - height) * share, middle, { steps: 5 })
  if (process.env.SHOT) await page.screenshot({ path: process.env.SHOT })
  await page.mouse.up()
}

test('dragging the slider to its end gives a ticket for a code, letting go early does not', async () => {
  await drag(0.6)
  expect(await own.program.page.$eval(SLIDER, (slider) => (slider as HTMLInputElement).value)).toBe(
    '0',
  )
  await drag(1)
  const { ret, ticket, randstr } = await outcome()
  expect(ret).toBe(0)
  const request = { Phone: '13800000001', Ticket: ticket, Randstr: randstr }
  await own.program.page.evaluate((given) => window.api.getPhoneCode(given), request)
  expect(own.workplace.said.at(-1)).toContain('13800000001')
})

test('the keyboard serves as well, and does not leave the captcha', async () => {
  for (let step = 0; step < 4; step++) await own.program.page.keyboard.press('Tab')
  for (let step = 0; step < 25; step++) await own.program.page.keyboard.press('ArrowRight')
  expect((await outcome()).ret).toBe(0)
})

test('a cancelled captcha is no pass', async () => {
  await own.program.page.keyboard.press('Escape')
  expect((await outcome()).ret).toBe(2)
})

test('a refused captcha is no pass', async () => {
  own.workplace.services.faults.set({ captchaFails: true })
  await drag(1)
  expect((await outcome()).ret).toBe(1)
})
