/*
 * Serves the skill market over HTTP as two Hono apps. One answers the catalogue: it turns slugs
 * into package addresses, and lists categories and skills page by page. The other delivers the
 * zips behind those addresses, and a plain-text guide. Both apps need the same Packages object,
 * because it holds the key that signs an address in the first and checks it in the second. Both
 * also consult the faults of the service context, which can spoil an address, a package or the
 * length of the list.
 */
import { Hono } from 'hono'
import { SKILL_CATEGORIES } from '../../src/shared/skills'
import type { ServiceContext } from '../context'
import { findMarketSkill, listMarket, MARKET_SKILLS, MARKET_VERSION } from './marketSkills'
import type { ListedSkill } from './marketSkills'
import type { Packages } from './packages'

const BASE = '/zobrin/quenloft/v1'
/**
 * A category is known to clients by its place in this list, so moving or removing an entry
 * renumbers those after it.
 */
const CATEGORIES = SKILL_CATEGORIES.filter(({ id }) => id !== 'all')
const ENGLISH_CATEGORIES: Record<string, string> = {
  'crv-design-academy': 'CRV Design Academy',
  'crv-skill-contest': 'CRV Skill Innovation Contest',
}

/**
 * The first category is 1. An unknown id gives -1 + 1 = 0, a number that no category has.
 */
const categoryNumber = (id: string) => CATEGORIES.findIndex((one) => one.id === id) + 1

/** The skill market: what there is, and where its packages lie. */
export function marketRoutes({ faults }: ServiceContext, packages: Packages) {
  const app = new Hono()

  // With the fault, the address ran out one second before it was made, so mayRead refuses it.
  // Otherwise undefined selects the usual lifetime.
  const describe = (slug: string) => ({
    skill_slug: slug,
    package_url: packages.address(slug, faults.take('expiredPackages') ? -1 : undefined),
    version: MARKET_VERSION,
  })

  app.post(`${BASE}/cloud_agent/skill/resolve`, async (c) => {
    const { skill_slugs: slugs = [] } = await c.req.json<{ skill_slugs?: string[] }>()
    // Slugs that the market doesn't have are left out of the answer, without an error.
    return c.json({ code: 0, data: { skills: slugs.filter(findMarketSkill).map(describe) } })
  })

  app.post(`${BASE}/cloud_agent/scene/skills`, (c) => {
    const presets = MARKET_SKILLS.filter(({ isPreset }) => isPreset)
    return c.json({ code: 0, data: { skills: presets.map(({ slug }) => describe(slug)) } })
  })

  app.get(`${BASE}/crv-skill/category/list`, (c) => {
    const isEnglish = c.req.query('lang') === 'en-US'
    // The ids must agree with categoryNumber, or the list would be filtered by another category
    // than the one chosen.
    const items = CATEGORIES.map(({ id, label, color }, index) => ({
      id: index + 1,
      name: isEnglish ? ENGLISH_CATEGORIES[id] : label,
      color,
      icon: '',
      sort_order: index + 1,
    }))
    return c.json({ code: 0, items })
  })

  function listed(lang: string): ListedSkill[] {
    const own = listMarket(lang)
    const { marketSize = own.length } = faults.current
    // A market of another size is made by cutting or repeating the real one. With 3 skills and a
    // marketSize of 5, index 3 repeats the first skill with id 4 and "-3" after its slug, so that
    // ids and slugs stay distinct.
    return Array.from({ length: marketSize }, (_, index) => {
      const skill = own[index % own.length]!
      return index < own.length
        ? skill
        : { ...skill, id: index + 1, slug: `${skill.slug}-${index}` }
    })
  }

  app.get(`${BASE}/crv-skill/list`, (c) => {
    const { lang = '', category_id: category, keyword = '' } = c.req.query()
    // A missing, zero or unreadable page becomes 1 through the ||, a negative one through
    // Math.max.
    const page = Math.max(1, Number(c.req.query('page')) || 1)
    const size = Math.max(1, Number(c.req.query('page_size')) || 20)
    const wanted = keyword.trim().toLowerCase()
    // The category becomes its number before the filter compares it. Without a category, or with
    // 0, skills of all categories stay.
    const found = listed(lang)
      .map(({ category: id, ...skill }) => ({ ...skill, category_id: categoryNumber(id) }))
      .filter((skill) => !Number(category) || skill.category_id === Number(category))
      .filter(({ name, description }) => `${name}\n${description}`.toLowerCase().includes(wanted))
      .map((skill) => ({ ...skill, icon: '', sort_order: skill.id }))
    // Page 2 of size 20 takes the indexes 20 to 39. A page past the end is empty, while total
    // still counts all that was found.
    const items = found.slice((page - 1) * size, page * size)
    return c.json({ code: 0, total: found.length, page, page_size: size, items })
  })

  return app
}

/** What needs no account: packages at their signed addresses, and the guide that agents read. */
export function packageRoutes({ faults }: ServiceContext, packages: Packages) {
  const app = new Hono()

  app.get('/market/packages/:file', async (c) => {
    const slug = c.req.param('file').replace(/\.zip$/, '')
    const { expires, signature } = c.req.query()
    const refuse = (code: string, status: 403 | 404) =>
      c.text(`<?xml version="1.0"?><Error><Code>${code}</Code></Error>`, status)
    // The signature comes before the lookup, so an unknown slug without a valid one gets 403 and
    // not 404. A missing expires becomes NaN, which is never later than now, and is refused too.
    if (!packages.mayRead(slug, Number(expires), signature)) return refuse('AccessDenied', 403)
    // It goes out with status 200, so the receiver notices only when it tries to unpack it.
    if (faults.take('brokenPackages')) return c.text('<html>not a package</html>')
    const zip = await packages.read(slug)
    return zip ? c.body(zip, 200, { 'content-type': 'application/zip' }) : refuse('NoSuchKey', 404)
  })

  app.get('/market/guide', (c) => {
    const lines = listMarket('en-US').map(({ slug, description }) => `- ${slug}: ${description}`)
    return c.text(`# The skill market

A skill is a folder with a SKILL.md. The user adds one on the page "Skills" with a click; it is then
chosen in the composer, and delivered to you with the user's next message.
To add one from elsewhere, review it first, then put its folder into your skills folder.

${lines.join('\n')}
`)
  })
  return app
}
