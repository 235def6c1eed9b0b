import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll } from 'vitest'
import { startServices } from '../startServices'
import type { ServicesOptions } from '../startServices'

/** The services on a folder of their own, for the tests of one file. */
export async function startWorkplace(settings: Partial<ServicesOptions> = {}) {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'services-test-'))
  const said: string[] = []
  const options = { port: 0, dataDir, say: (line: string) => void said.push(line), ...settings }
  let services = await startServices(options)
  afterAll(async () => {
    await services.close()
    // What was still being copied may come in between.
    await rm(dataDir, { recursive: true, force: true, maxRetries: 9 })
  })

  async function post(address: string, body: object, token = '') {
    const response = await fetch(new URL(address, services.origin), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: token },
      body: JSON.stringify(body),
    })
    const text = await response.text()
    return { status: response.status, body: text.startsWith('{') ? JSON.parse(text) : text }
  }

  const workplace = {
    dataDir,
    said,
    post,
    origin: () => services.origin,
    faults: () => services.faults,
    async restart() {
      await services.close()
      services = await startServices(options)
    },
    async sendCode(phone: string): Promise<string> {
      const { ticket, randstr } = (await post('/captcha/verify', {})).body
      await post('/oauth2/phone_code', { phone, ticket, rand_str: randstr })
      return said.at(-1)!.split(' ').at(-1)!
    },
    async logIn(phone: string, corpCode = '1001') {
      const phone_code = await workplace.sendCode(phone)
      const request = { grant_type: 'phone', state: 's1', phone, phone_code, corp_code: corpCode }
      return (await post('/oauth2/login', request)).body
    },
    async redeem(redirect: string) {
      const Code = new URL(redirect).searchParams.get('code')
      return (await post('/login/token', { Code })).body.Response
    },
    /** The token of a user who signs in. */
    async signIn(phone = '13800000001'): Promise<string> {
      return (await workplace.redeem((await workplace.logIn(phone)).redirect_url)).Token
    },
  }
  return workplace
}

export type Workplace = Awaited<ReturnType<typeof startWorkplace>>
