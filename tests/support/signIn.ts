import type { Page } from 'puppeteer-core'
import type { Machine } from './launchProgram'

/** Gets a captcha ticket and a code as the dialog would, and signs in through the page's API. */
export async function signIn(
  page: Page,
  { services, said }: Machine & { said: string[] },
  phone = '13800000001',
): Promise<void> {
  const reply = await fetch(`${services.origin}/captcha/verify`, { method: 'POST' })
  const { ticket, randstr } = (await reply.json()) as { ticket: string; randstr: string }
  const request = { Phone: phone, Ticket: ticket, Randstr: randstr }
  await page.evaluate((given) => window.api.getPhoneCode(given), request)
  const code = said.at(-1)!.split(' ').at(-1)!
  const login = { Phone: phone, PhoneCode: code }
  await page.evaluate((given) => window.api.phoneLogin(given), login)
}
