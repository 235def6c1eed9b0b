import type { Page } from 'puppeteer-core'
import type { Machine } from './launchProgram'

export type SignInPlace = Machine & { said: string[] }

/** Gets a captcha ticket and a code as the dialog would, through the page's API. */
export async function getCode(
  page: Page,
  { services, said }: SignInPlace,
  phone = '13800000001',
): Promise<string> {
  const reply = await fetch(`${services.origin}/captcha/verify`, { method: 'POST' })
  const { ticket, randstr } = (await reply.json()) as { ticket: string; randstr: string }
  const request = { Phone: phone, Ticket: ticket, Randstr: randstr }
  await page.evaluate((given) => window.api.getPhoneCode(given), request)
  return said.at(-1)!.split(' ').at(-1)!
}

export async function signIn(
  page: Page,
  services: SignInPlace,
  phone = '13800000001',
): Promise<void> {
  const login = { Phone: phone, PhoneCode: await getCode(page, services, phone) }
  await page.evaluate((given) => window.api.phoneLogin(given), login)
}
