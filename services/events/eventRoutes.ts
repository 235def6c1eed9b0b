/*
 * Serves the sample events in three forms: JSON lists, drawn SVG covers and small HTML pages. The
 * list routes build their entries with describe, whose addresses lead back to the picture and page
 * routes below. What ties them together is the event's number, its place in EVENTS plus one.
 * Nothing is stored between requests; dates are worked out from the clock each time, and the
 * language travels along in the lang query.
 */
import { Hono } from 'hono'
import type { Context } from 'hono'
import { escapeHtmlEntities } from '../../src/shared/text/htmlEntities'
import type { ServiceContext } from '../context'
import type { InBoth } from '../experts/sampleExpert'
import { EVENTS } from './events'
import type { SampleEvent } from './events'

/**
 * The lists of banners take this many from the front of EVENTS.
 */
const BANNERS = 3
const DAY_S = 24 * 3_600

/** Rings in the event's colour, a different heap of them for each; a banner also says its title. */
function drawCover(
  { colour }: SampleEvent,
  index: number,
  [width, height]: [number, number],
  title = '',
): string {
  // Multiplying by primes and taking the remainder scatters the shapes yet gives the same picture
  // every time. For index 0 on a 640 by 400 card, the shape at 1 has x 0.97, y 0.61 and size 400 *
  // 0.25, which makes a ring at 621, 244 with radius 100.
  const shapes = Array.from({ length: 7 }, (_, at) => {
    const x = ((at * 97 + index * 53) % 100) / 100
    const y = ((at * 61 + index * 37) % 100) / 100
    const size = height * (0.16 + ((at + index) % 4) * 0.09)
    const place = `cx="${Math.round(x * width)}" cy="${Math.round(y * height)}" r="${Math.round(size)}"`
    return at % 2 === 0
      ? `<circle ${place} fill="#fff" opacity="${0.14 + (at % 3) * 0.1}"/>`
      : `<circle ${place} fill="none" stroke="#fff" stroke-width="${6 + at}" opacity=".35"/>`
  })
  // The viewBox with "slice" lets the picture fill a box of another ratio by cropping. The title
  // is escaped because it lands inside markup; for a card it is empty.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" preserveAspectRatio="xMidYMid slice"><rect width="${width}" height="${height}" fill="${colour}"/>${shapes.join('')}<text x="64" y="${height / 2 + 12}" font-family="system-ui, sans-serif" font-size="36" font-weight="700" fill="#fff">${escapeHtmlEntities(title)}</text></svg>`
}

interface Paging {
  /** From 1. */
  page?: number
  /**
   * Left out, it means the whole list on one page.
   */
  page_size?: number
}

/** What is on, for the user's own account; and what everybody may see of it. */
export function eventRoutes({ origin }: ServiceContext) {
  const app = new Hono()

  const readerOf = (c: Context) => {
    // A prefix is enough, so "en-US" reads English too; no lang means Chinese, the first of the
    // pair.
    const isEnglish = c.req.query('lang')?.startsWith('en')
    return (text: InBoth) => text[isEnglish ? 1 : 0]
  }

  function describe(c: Context, event: SampleEvent, shape: string) {
    // Compares by identity, so the event must be an object out of EVENTS itself; a copy would get
    // the number 0.
    const index = EVENTS.indexOf(event)
    const read = readerOf(c)
    // Midnight UTC in seconds. An event with from 3 then starts at today + 259200, on whichever
    // day it is asked for. One that ends on the day it starts gets end_at 0.
    const today = Math.floor(Date.now() / 1000 / DAY_S) * DAY_S
    return {
      id: index + 1,
      title: read(event.title),
      description: read(event.text),
      cover_url: `${origin()}/events/pictures/${index + 1}.svg?shape=${shape}&lang=${c.req.query('lang') ?? ''}`,
      start_at: today + event.from * DAY_S,
      end_at: event.to > event.from ? today + event.to * DAY_S : 0,
      link_url: `${origin()}/events/${index + 1}?lang=${c.req.query('lang') ?? ''}`,
    }
  }

  app.get('/zobrin/quenloft/v1/crv-activity/list', (c) =>
    c.json({
      code: 0,
      items: EVENTS.map((event) => describe(c, event, 'card')),
      banners: EVENTS.slice(0, BANNERS).map((event) => describe(c, event, 'banner')),
    }),
  )

  app.post('/zobrin/scrivell/v1/event/list_banner', (c) => {
    const banners = EVENTS.slice(0, BANNERS).map((event) => describe(c, event, 'banner'))
    return c.json({ code: 0, data: { banners } })
  })

  app.post('/zobrin/scrivell/v1/event/list', async (c) => {
    const { page = 1, page_size: size = EVENTS.length } = await c.req.json<Paging>()
    // Page 2 with size 4 takes places 4 to 7; a page past the end is empty, while total still
    // counts the whole list.
    const items = EVENTS.slice((page - 1) * size, page * size)
    const data = { total: EVENTS.length, items: items.map((event) => describe(c, event, 'card')) }
    return c.json({ code: 0, data })
  })

  app.get('/events/pictures/:file', (c) => {
    // parseInt stops at the dot, so "3.svg" gives index 2. "0.svg" gives -1 and a name without a
    // number NaN; neither finds an event, and the answer is 404.
    const index = parseInt(c.req.param('file')) - 1
    const event = EVENTS[index]
    if (!event) return c.notFound()
    const cover =
      c.req.query('shape') === 'banner'
        ? drawCover(event, index, [1088, 227], readerOf(c)(event.title))
        : drawCover(event, index, [640, 400])
    return c.body(cover, 200, { 'content-type': 'image/svg+xml' })
  })

  app.get('/events/:id', (c) => {
    // Number, unlike parseInt above, takes no trailing text: "3x" becomes NaN and ends in 404.
    const event = EVENTS[Number(c.req.param('id')) - 1]
    if (!event) return c.notFound()
    const read = readerOf(c)
    const title = escapeHtmlEntities(read(event.title))
    return c.html(
      `<!doctype html><meta charset="utf-8"><title>${title}</title><body style="max-width:36em;margin:12vh auto;padding:0 2em;font:18px/1.7 system-ui;border-top:12px solid ${event.colour}"><h1>${title}</h1><p>${escapeHtmlEntities(read(event.text))}</p>`,
    )
  })
  return app
}
