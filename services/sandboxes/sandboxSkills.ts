import { existsSync } from 'node:fs'
import { mkdir, readdir, rm } from 'node:fs/promises'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { replaceFolder } from '../../src/files/replaceFolder'
import type { SkillRef } from '../../src/shared/hostServices'
import { isValidSkillSlugName } from '../../src/shared/skills'
import type { ServiceContext } from '../context'
import { findMarketSkill, MARKET_SKILLS } from '../market/marketSkills'
import { fetchPackage } from './fetchPackage'
import type { Sandboxes } from './sandboxes'
import { writeFiles } from './writeFiles'

/** Some sandboxes name a folder in their own way. */
const oddName = (slug: string) =>
  slug
    .split('-')
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join('_')

/** The skills that lie in sandboxes, where their agents find them. */
export function createSandboxSkills({ faults, say }: ServiceContext, sandboxes: Sandboxes) {
  const folderOf = (id: string, name: string) => path.join(sandboxes.skillsOf(id), name)

  /** The market's own package goes before one that the request names. */
  function put(id: string, { skill_slug: slug, package_url: address }: SkillRef): Promise<void> {
    const { oddSkillFolders, skillsLandLateMs } = faults.current
    const target = folderOf(id, oddSkillFolders ? oddName(slug) : slug)
    const known = findMarketSkill(slug)
    return replaceFolder(target, async (staging) => {
      if (known) await writeFiles(known.files, staging)
      else await fetchPackage(address!, staging)
      if (skillsLandLateMs) await wait(skillsLandLateMs)
    })
  }

  const running = new Map<string, Promise<void>>()

  /** Two that ask for a skill at once share its delivery, or each would take the other's folder away. */
  function putOnce(id: string, skill: SkillRef): Promise<void> {
    const key = `${id}/${skill.skill_slug}`
    const work = running.get(key) ?? put(id, skill).finally(() => running.delete(key))
    running.set(key, work)
    return work
  }

  async function deliver(id: string, skill: SkillRef): Promise<boolean> {
    const { skill_slug: slug, package_url: address } = skill
    const isKnown = isValidSkillSlugName(slug) && (address || findMarketSkill(slug))
    if (!isKnown || slug === faults.current.skipSkill) return false
    const work = putOnce(id, skill)
    const isThere = work.then(
      () => true,
      (error: Error) => {
        say(`No skill ${slug} for ${id}: ${error.message}`)
        return false
      },
    )
    // Told as delivered while it is still on its way.
    return faults.current.skillsLandLateMs ? true : isThere
  }

  const list = async (id: string): Promise<SkillRef[]> =>
    (await readdir(sandboxes.skillsOf(id)).catch(() => []))
      .filter((name) => !name.startsWith('.'))
      .map((name) => ({ skill_slug: name, skill_name: name }))

  return {
    list,

    /** Answers the slugs for which there is no package. */
    async add(id: string, skills: SkillRef[]): Promise<string[]> {
      await mkdir(sandboxes.skillsOf(id), { recursive: true })
      const delivered = await Promise.all(skills.map((skill) => deliver(id, skill)))
      return skills.filter((_, index) => !delivered[index]).map(({ skill_slug: slug }) => slug)
    },

    addPresets(id: string) {
      const presets = MARKET_SKILLS.filter(({ isPreset }) => isPreset)
      return this.add(
        id,
        presets.map(({ slug }) => ({ skill_slug: slug })),
      )
    },

    /** Answers what was there and went, and what wouldn't go. A folder goes by its own name alone. */
    async remove(id: string, skills: SkillRef[]) {
      const isThere = (slug: string) =>
        [slug, oddName(slug)].some((name) => existsSync(folderOf(id, name)))
      const present = skills
        .map(({ skill_slug: slug }) => slug)
        .filter((slug) => isValidSkillSlugName(slug) && isThere(slug))
      const stuck = present.filter((slug) => slug === faults.current.stuckSkill)
      const removed = present.filter((slug) => !stuck.includes(slug))
      for (const slug of removed) await rm(folderOf(id, slug), { recursive: true, force: true })
      return { removed, stuck }
    },
  }
}

export type SandboxSkills = ReturnType<typeof createSandboxSkills>
