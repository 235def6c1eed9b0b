/*
 * Lists the sample experts, describes one of them, draws their pictures and tells where their
 * packages lie. The entries share a few helpers, so that the same expert has the same picture
 * address and plugin name in the list and in the detailed view. The slug leads from an entry to
 * its picture and its package, the agent code from the list to the view. The faults can lengthen
 * the list, leave a package out or ask for an address that has run out.
 */
import { Hono } from 'hono'
import type { Context } from 'hono'
import type { ServiceContext } from '../context'
import type { Packages } from '../market/packages'
import { drawAvatar } from './drawAvatar'
import { EXPERTS, FIELDS, findExpertPackage } from './experts'
import type { ListedExpert } from './experts'
import type { InBoth } from './sampleExpert'

const BASE = '/zobrin/scrivell/v1'
const SCHOOL: InBoth = ['示范设计学院', 'Sample Design Academy']
/** Under which sandboxes keep the packages of experts. */
export const EXPERT_MARKETPLACE = 'crv-experts'

/**
 * Only exactly "en" reads English here; "en-US" gets Chinese.
 */
const readerOf = (c: Context) => (text: InBoth) => text[c.req.query('lang') === 'en' ? 1 : 0]

/** Whom the user can call in; anybody may ask. */
export function expertRoutes({ faults, origin }: ServiceContext) {
  const app = new Hono()

  const pictureOf = ({ slug }: ListedExpert) => `${origin()}/experts/pictures/${slug}.svg`
  const plugin = ({ slug }: ListedExpert) => ({
    plugin_name: slug,
    plugin_url: '',
    marketplace: EXPERT_MARKETPLACE,
  })
  // The same number that chatConfigRoutes.ts takes as expert_id.
  const idOf = (expert: ListedExpert) => EXPERTS.indexOf(expert) + 1

  app.get(`${BASE}/agent/expert_config`, (c) => {
    const read = readerOf(c)
    const field_list = FIELDS.map(({ id, name, isHot = false }) => ({
      id,
      name: read(name),
      is_hot: isHot,
    }))
    return c.json({ code: 0, field_list })
  })

  app.get(`${BASE}/agent/list`, (c) => {
    const read = readerOf(c)
    // A missing or unreadable page becomes 1 through the ||, and a negative one through the max,
    // so the slice below doesn't count from the end.
    const page = Math.max(1, Number(c.req.query('page')) || 1)
    const size = Math.max(1, Number(c.req.query('page_size')) || 20)
    // marketSize, when set, decides how long the list is: a larger number repeats the experts, a
    // smaller one cuts them short.
    const { marketSize: total = EXPERTS.length } = faults.current
    const data_list = Array.from({ length: total }, (_, index) => {
      const expert = EXPERTS[index % EXPERTS.length]!
      // Entries past the real ones are repeats. Their index is added to the code, so that codes
      // differ: crvexpert0000301 repeated at index 50 would be crvexpert000030150. Name, picture
      // and plugin stay those of the original.
      const isOwn = index < EXPERTS.length
      return {
        id: index + 1,
        agent_code: isOwn ? expert.code : `${expert.code}${index}`,
        name: read(expert.name),
        icon: pictureOf(expert),
        desc: read(expert.about),
        certification: read(expert.title),
        chat_cnt: expert.uses,
        expert_field: [{ id: expert.field.id, name: read(expert.field.name) }],
        major_info: [],
        identity_info: [{ id: 1, name: read(SCHOOL) }],
        ...plugin(expert),
      }
    }).slice((page - 1) * size, page * size)
    return c.json({ code: 0, total, data_list })
  })

  app.get(`${BASE}/agent/view`, (c) => {
    const read = readerOf(c)
    const code = c.req.query('agent_code') ?? ''
    // Compares just the beginning, so the longer code of a repeat finds its original, whose own id
    // and code are then returned. For this no expert's code may be the beginning of another's.
    const expert = EXPERTS.find((one) => one.code === code.slice(0, one.code.length))
    if (!expert) return c.json({ code: 404, msg: '没有这位专家' })
    const data = {
      id: idOf(expert),
      agent_code: expert.code,
      name: read(expert.name),
      icon: pictureOf(expert),
      desc: read(expert.about),
      chat_cnt: expert.uses,
      preset_questions: expert.questions.map(read),
      expert_info: {
        identity_info: [{ id: 1, name: read(SCHOOL) }],
        field_info: [{ id: expert.field.id, name: read(expert.field.name) }],
        certification: read(expert.title),
        ...plugin(expert),
      },
    }
    return c.json({ code: 0, data })
  })

  app.get('/experts/pictures/:file', (c) => {
    // The slug is the file name without its ending; an unknown one gives 404.
    const expert = findExpertPackage(c.req.param('file').replace(/\.svg$/, ''))
    if (!expert) return c.notFound()
    const { field } = expert
    // The index is the place among all experts, not within the field; moving somebody in EXPERTS
    // changes the face.
    return c.body(drawAvatar(field.id, EXPERTS.indexOf(expert)), 200, {
      'content-type': 'image/svg+xml',
      'cache-control': 'max-age=86400',
      // Covers of canvases are drawn with them.
      'access-control-allow-origin': '*',
    })
  })
  return app
}

/** Where the packages lie; for the user's own account. */
export function pluginRoutes({ faults }: ServiceContext, packages: Packages) {
  const app = new Hono()
  app.post('/zobrin/quenloft/v1/cloud_agent/plugin/resolve', async (c) => {
    const { plugin_slugs: slugs = [] } = await c.req.json<{ plugin_slugs?: string[] }>()
    // Slugs that aren't known, and the one that skipSkill names, are left out without an error, so
    // the answer can be shorter than the question.
    const plugins = slugs.flatMap((slug) => {
      const expert = slug === faults.current.skipSkill ? undefined : findExpertPackage(slug)
      if (!expert) return []
      // The address is made afresh for each request; passing undefined leaves the duration to the
      // packages.
      const package_url = packages.address(slug, faults.take('expiredPackages') ? -1 : undefined)
      const market = { marketplace: EXPERT_MARKETPLACE, marketplace_url: '' }
      return { plugin_slug: slug, plugin_name: expert.name[0], package_url, ...market }
    })
    return c.json({ code: 0, data: { plugins } })
  })
  /** What was asked of experts. Nobody reads it here, so it isn't kept. */
  app.post(`${BASE}/conversation/report_chat_log`, (c) => c.json({ code: 0 }))
  return app
}
