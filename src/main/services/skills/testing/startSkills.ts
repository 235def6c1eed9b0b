import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { vi } from 'vitest'
import { startInFreshHome } from '../../../../shell/fakeHome'
import { packZip } from './packZip'

export const MARKET = 'https://127.0.0.1/packages'

export const skillMd = (text: string, name = 'Anything') =>
  `---\nname: ${name}\ndescription: ${text}\n---\n\n# ${text}\n`

/** For tests: the skill store of a signed-in user, and a market that answers as it is told. */
export async function startSkills(files: Record<string, string> = {}) {
  const { home, fake, at, write } = await startInFreshHome({
    'data/auth-store.json': '{"qf_authData":{"token":"t1","userInfo":{"userId":"7"}}}',
    '.corvale/skills/.keep': '',
    ...files,
  })
  const requests: string[] = []
  const replies = new Map<string, () => Response | Promise<Response>>()
  vi.stubGlobal('fetch', async (address: string) => {
    const url = address.split('?')[0]!
    requests.push(url)
    return (
      replies.get(url)?.() ?? new Response('<Error><Code>NoSuchKey</Code></Error>', { status: 404 })
    )
  })
  const { configureOutboundGuard } = await import('../../http/outboundGuard')
  configureOutboundGuard({ allowPrivateNetwork: true })
  const { setSkillServiceConfig } = await import('../config')
  setSkillServiceConfig({
    apiUrl: 'https://127.0.0.1/zobrin',
    expertsResourcesRoot: at('experts'),
    getMainWindow: () => fake.windows[0],
    marketHosts: [],
  })
  const { skillService } = await import('../skillService')
  const store = (name: string) => at(`.corvale/skills/${name}`)
  const api = 'https://127.0.0.1/zobrin/quenloft/v1/cloud_agent'
  const reply = (address: string, answer: () => Response | Promise<Response>) =>
    void replies.set(address, answer)

  return {
    home,
    fake,
    at,
    write,
    store,
    skillService,
    requests,
    reply,
    /** What the backend says where packages lie. */
    resolve: (body: unknown, status = 200) =>
      reply(`${api}/skill/resolve`, () => Response.json(body, { status })),
    presets: (skills: object[]) =>
      reply(`${api}/scene/skills`, () => Response.json({ code: 0, data: { skills } })),
    /** Puts a package into the market; answers its address. */
    async offer(name: string, content: Record<string, string> | Buffer): Promise<string> {
      const zip = Buffer.isBuffer(content) ? content : await packZip(content)
      reply(`${MARKET}/${name}.zip`, () => new Response(new Uint8Array(zip)))
      return `${MARKET}/${name}.zip?signature=secret`
    },
    read: (name: string) =>
      existsSync(store(name)) ? readFileSync(store(name), 'utf8') : undefined,
    meta: (slug: string) => JSON.parse(readFileSync(store(`${slug}/.meta.json`), 'utf8')),
    listed: () =>
      readdirSync(store(''))
        .filter((name) => name !== '.keep')
        .sort(),
  }
}
