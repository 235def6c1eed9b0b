/*
 * Serves a pocket's picture list and the details of one picture. The middleware turns the token
 * into a collection and leaves it on the request, and both routes derive from it which ids exist
 * and which language to answer in. Texts come from the inspirations, and addresses from the object
 * storage.
 */
import { Hono } from 'hono'
import { createMiddleware } from 'hono/factory'
import type { ServiceContext } from '../context'
import { EXPERTS } from '../experts/experts'
import type { InBoth } from '../experts/sampleExpert'
import type { ObjectStore } from '../storage/objectStore'
import { INSPIRATIONS } from './inspirations'
import type { SampleInspiration } from './inspirations'
import { createPictureAddresses, pictureOf } from './pictureAddresses'
import type { COLLECTIONS, Pockets } from './pockets'

const BASE = '/zobrin/scrivell/v1/inspiration'
type Collection = (typeof COLLECTIONS)[string]

/** The words of a picture, in both languages, by which it is found. */
const wordsOf = ({ title, seen, ideas, series }: SampleInspiration) =>
  [title, seen, ...ideas, series.dimension].flat().join('\n').toLowerCase()

/** What the user saved elsewhere; for the pocket's own token alone. */
export function imageRoutes(context: ServiceContext, pockets: Pockets, objects: ObjectStore) {
  const { faults, origin } = context
  const app = new Hono<{ Variables: { collection: Collection } }>()

  // This has to be registered before the routes below, as Hono runs handlers in order. The header
  // is looked up whole, so it must hold the bare token.
  app.use(
    `${BASE}/*`,
    createMiddleware(async (c, next) => {
      const collection = pockets.collectionOf(c.req.header('authorization'))
      if (!collection) return c.json({ code: 401, msg: 'pocket token expired' }, 401)
      c.set('collection', collection)
      return next()
    }),
  )

  const addressOf = createPictureAddresses(context, objects)

  const idsOf = ({ language }: Collection) => {
    // A fault can make the pocket larger than the list of pictures; pictureOf then starts over, so
    // with 40 pictures id 41 shows the first again. Language 0 is a real choice, hence the
    // comparison with undefined.
    const { pocketSize = INSPIRATIONS.length } = faults.current
    return language === undefined ? [] : Array.from({ length: pocketSize }, (_, index) => index + 1)
  }

  app.post(`${BASE}/list_image`, async (c) => {
    const { page = 1, page_size: size = 10, key = '' } = await c.req.json()
    const wanted = String(key).trim().toLowerCase()
    // An empty key is part of every text and so finds all pictures.
    const found = idsOf(c.get('collection')).filter((id) => wordsOf(pictureOf(id)).includes(wanted))
    // Pages count from 1: page 2 with size 10 slices 10 to 20, which is ids 11 to 20 when nothing
    // is filtered out.
    const data_list = found
      .slice((page - 1) * size, page * size)
      .map((id) => ({ image_id: id, image_url: addressOf(id) }))
    return c.json({ code: 0, total_count: found.length, data_list })
  })

  app.get(`${BASE}/detail_image`, (c) => {
    const collection = c.get('collection')
    const id = Number(c.req.query('image_id'))
    // A missing or unreadable id becomes NaN and is not found either. The 404 stands in the body
    // alone; the HTTP status stays 200.
    if (!idsOf(collection).includes(id)) return c.json({ code: 404, msg: '没有这张图片' })
    const read = (text: InBoth) => text[collection.language ?? 0]
    const { title, seen, ideas, series } = pictureOf(id)
    const agent_list = series.experts.map((code) => {
      const expert = EXPERTS.find((one) => one.code === code)!
      const icon = `${origin()}/experts/pictures/${expert.slug}.svg`
      return { id: code, icon, name: read(expert.name) }
    })
    // The two codes become keys below, so they must differ, or the second expert's words would
    // replace the first's.
    const [first, second] = series.experts
    const tip = (text: InBoth) => ({
      data_list: [{ dimension: read(series.dimension), description: read(text) }],
    })
    const data = {
      image_id: id,
      image_url: addressOf(id),
      status: 'finished',
      design_summary: { title: read(title) },
      agent_list,
      analysis: { [first]: tip(seen), [second]: tip(series.advice) },
      inspire: {
        [first]: { data_list: [{ inspire_list: ideas.map(read) }] },
        [second]: { data_list: [{ inspire_list: [read(series.exercise)] }] },
      },
    }
    return c.json({ code: 0, data })
  })
  return app
}
