/*
 * Answers what a chat with an expert needs: its greeting and questions, the skills on offer and
 * those bound to it. Reads go through keptOf and writes through change, both keyed by the user
 * behind the authorization header, so one user's bindings and uploads don't show for another. A
 * skill's id is its place in the joined list of market skills and own uploads, and bindings store
 * these ids. They keep their meaning only while the market list keeps its length and order and
 * uploads are added at the end.
 */
import { Hono } from 'hono'
import { findSkillBySlug } from '../../src/shared/skills'
import type { Accounts } from '../accounts'
import type { ServiceContext } from '../context'
import { MARKET_SKILLS, MARKET_VERSION } from '../market/marketSkills'
import type { Packages } from '../market/packages'
import { createStore } from '../store'
import { EXPERTS, FIELDS } from './experts'

const BASE = '/zobrin/scrivell/v1/qf'

/** What an agent needs to make an expert of a person's work. */
const DISTILL_SKILLS = ['skill-creator', 'storylens']

/**
 * Looked up by the conf_key of a request; a key that isn't here leaves conf_value out of the JSON
 * reply.
 */
const SYSTEM_PROMPTS: Record<string, string> = {
  qf_expert_system_prompt: '先弄清对方要做什么、给谁用，再给建议；每次只给一个最重要的下一步。',
}

interface UploadedSkill {
  skill_name: string
  name_cn: string
  skill_slug?: string
  description?: string
  package_url?: string
}

/**
 * The skill id comes as a number here, though the lists give it out as a string.
 */
interface Binding {
  expert_id: number | string
  skill_id: number
}

interface Kept {
  /** Skill ids by expert. */
  bound: Record<string, number[]>
  uploaded: UploadedSkill[]
}

/** How conversations with experts are set up by their authors, each for themselves. */
export function chatConfigRoutes(
  { dataDir }: ServiceContext,
  accounts: Accounts,
  packages: Packages,
) {
  const store = createStore<{ users: Record<string, Kept> }>(dataDir, 'expertSkills', { users: {} })
  const app = new Hono()

  // Counts on a token that belongs to somebody; where no user is found, reading userId throws and
  // the request fails.
  const userOf = (token?: string) => accounts.userOf(token)!.userId
  // The fallback is a fresh object that isn't stored, so reading leaves no entry behind and
  // editing it would be lost. Edits belong in change, which creates the entry inside the store.
  const keptOf = (token?: string): Kept =>
    store.get().users[userOf(token)] ?? { bound: {}, uploaded: [] }
  const change = (token: string | undefined, edit: (kept: Kept) => void) =>
    store.change(({ users }) => edit((users[userOf(token)] ??= { bound: {}, uploaded: [] })))

  // Looked up once, as the market's skills don't depend on the user. One that findSkillBySlug
  // doesn't know is still listed, with its slug for a name.
  const offered = MARKET_SKILLS.map(({ slug }) => ({ slug, item: findSkillBySlug(slug) }))

  /** The market's skills, then the user's own, numbered through. */
  function skillsOf(token?: string) {
    const listed = offered.map(({ slug, item }) => ({
      skill_slug: slug,
      skill_name: slug,
      name_cn: item?.name ?? slug,
      description: item?.description ?? '',
      package_url: packages.address(slug),
      version: MARKET_VERSION,
    }))
    // With five market skills, the user's first upload would get the id "6".
    return [...listed, ...keptOf(token).uploaded].map((skill, index) => ({
      skill_id: String(index + 1),
      ...skill,
    }))
  }

  function boundTo(expertId: string, token?: string) {
    // An expert that nothing was bound to yet gives an empty list. Ids are kept as numbers, hence
    // the conversion below.
    const ids = keptOf(token).bound[expertId] ?? []
    return skillsOf(token).filter(({ skill_id }) => ids.includes(Number(skill_id)))
  }

  app.get(`${BASE}/expert/field_config_list`, (c) => {
    const list = FIELDS.map(({ id, name }) => ({ field_id: id, name: name[0], icon: '' }))
    return c.json({ code: 0, data: { list } })
  })

  app.get(`${BASE}/expert_distill_skills`, (c) => {
    const skills = skillsOf(c.req.header('authorization'))
    // An upload may come without a slug; the empty default matches none of the wanted ones. An
    // upload that carries a wanted slug is listed too.
    const wanted = skills.filter(({ skill_slug: slug = '' }) => DISTILL_SKILLS.includes(slug))
    return c.json({ code: 0, data: { skills: wanted } })
  })

  app.get(`${BASE}/expert/chat_config`, (c) => {
    const id = c.req.query('expert_id') ?? ''
    // Ids are places in EXPERTS plus one. A missing id becomes 0, looks at place -1 and ends in
    // the 404 code.
    const expert = EXPERTS[Number(id) - 1]
    if (!expert) return c.json({ code: 404, msg: '没有这位专家' })
    const data = {
      expert_info: { expert_id: Number(id), name: expert.name[0], title: expert.title[0] },
      welcome: expert.about[0],
      quick_actions: expert.questions.map(([text]) => text),
      skills: boundTo(id, c.req.header('authorization')),
    }
    return c.json({ code: 0, data })
  })

  app.get(`${BASE}/skill/available_list`, (c) =>
    c.json({ code: 0, data: { list: skillsOf(c.req.header('authorization')) } }),
  )
  app.get(`${BASE}/skill/expert_list`, (c) => {
    const list = boundTo(c.req.query('expert_id') ?? '', c.req.header('authorization'))
    return c.json({ code: 0, data: { list } })
  })

  app.post(`${BASE}/skill/:change{bind|unbind}`, async (c) => {
    const { expert_id: expert, skill_id: skill } = await c.req.json<Binding>()
    change(c.req.header('authorization'), ({ bound }) => {
      // Taken out first in both cases, so binding twice leaves one entry, and unbinding what
      // wasn't bound changes nothing.
      const others = (bound[expert] ?? []).filter((id) => id !== skill)
      bound[expert] = c.req.param('change') === 'bind' ? [...others, skill] : others
    })
    return c.json({ code: 0, data: {} })
  })

  app.post(`${BASE}/skill/upload`, async (c) => {
    const skill = await c.req.json<UploadedSkill>()
    if (!skill.skill_name || !skill.name_cn) return c.json({ code: 400, msg: '技能缺少名称' })
    const token = c.req.header('authorization')
    change(token, ({ uploaded }) => void uploaded.push(skill))
    // The upload was just put at the end, so the length of the list is its id.
    return c.json({ code: 0, data: { skill_id: String(skillsOf(token).length) } })
  })

  app.get(`${BASE}/config`, (c) => {
    const conf_value = SYSTEM_PROMPTS[c.req.query('conf_key') ?? '']
    return c.json({ code: 0, data: { conf_value } })
  })
  return app
}
