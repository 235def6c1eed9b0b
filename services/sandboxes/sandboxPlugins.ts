import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { replaceFolder } from '../../src/files/replaceFolder'
import { writeWhole } from '../../src/files/writeWhole'
import { createQueue } from '../../src/shared/createQueue'
import type { RuntimeUpdateRequest } from '../../src/shared/hostServices'
import { isRecord } from '../../src/shared/isRecord'
import type { ServiceContext } from '../context'
import { EXPERT_MARKETPLACE } from '../experts/expertRoutes'
import { findExpertPackage } from '../experts/experts'
import { packExpert } from '../experts/packExpert'
import type { SampleExpert } from '../experts/sampleExpert'
import type { Sandboxes } from './sandboxes'
import { writeFiles } from './writeFiles'

type PluginRef = NonNullable<RuntimeUpdateRequest['plugins']>[number]

const VERSION = '1.0.0'
/** The same place as its agent sees it. */
const CACHE = '/root/.spindrel/plugins/cache'

/** The packages of experts that lie in sandboxes, with the register by which agents find them. */
export function createSandboxPlugins({ faults, say }: ServiceContext, sandboxes: Sandboxes) {
  const registerOf = (id: string) =>
    path.join(sandboxes.homeOf(id), 'plugins', 'installed_plugins.json')

  async function readRegister(id: string): Promise<Record<string, { installPath: string }>> {
    const text = await readFile(registerOf(id), 'utf8').catch(() => '{}')
    const register: unknown = JSON.parse(text)
    return isRecord(register) ? (register as Record<string, { installPath: string }>) : {}
  }

  /** A message and the page's own precaution may ask for the same one at once. */
  const inTurn = createQueue()

  async function put(id: string, expert: SampleExpert): Promise<void> {
    const { skillsLandLateMs } = faults.current
    if (skillsLandLateMs) await wait(skillsLandLateMs, undefined, { ref: false })
    const place = path.posix.join(EXPERT_MARKETPLACE, expert.slug, VERSION)
    const target = path.join(sandboxes.homeOf(id), 'plugins', 'cache', place)
    // An agent may be reading it.
    if (existsSync(target)) return
    // It gets there last, since one that lies there isn't delivered again.
    await replaceFolder(target, async (staging) => {
      await writeFiles(packExpert(expert), staging)
      const register = await readRegister(id)
      register[`${expert.slug}@${EXPERT_MARKETPLACE}`] = { installPath: `${CACHE}/${place}` }
      writeWhole(registerOf(id), JSON.stringify(register, null, 2))
    })
  }

  return {
    /** Answers the slugs for which there is no package. */
    async add(id: string, plugins: PluginRef[]): Promise<string[]> {
      const skipped: string[] = []
      for (const { plugin_slug: slug } of plugins) {
        const expert = slug === faults.current.skipSkill ? undefined : findExpertPackage(slug)
        if (!expert) skipped.push(slug)
        else {
          const work = inTurn(() => put(id, expert)).catch((error: Error) =>
            say(`No expert ${slug} for ${id}: ${error.message}`),
          )
          // Told as delivered while it is still on its way.
          if (!faults.current.skillsLandLateMs) await work
        }
      }
      return skipped
    },
    async list(id: string): Promise<PluginRef[]> {
      const names = Object.keys(await readRegister(id)).map((key) => key.split('@')[0]!)
      return names.map((slug) => ({ plugin_slug: slug, plugin_name: slug }))
    },
  }
}

export type SandboxPlugins = ReturnType<typeof createSandboxPlugins>
