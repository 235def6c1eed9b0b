/*
 * Serves the slider challenge to a page from another origin and gives out a ticket once it is
 * passed. The verify route puts the ticket and its randstr into a map that lives as long as this
 * instance, and redeem looks them up there, so both must come from the same createCaptcha call.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import type { ServiceContext } from '../context'
import { captchaScript } from './script'

const PAGE_ORIGIN = 'http://page.localhost'

/** Hands out tickets for passed challenges; each serves once. */
export function createCaptcha({ faults, origin }: ServiceContext) {
  const tickets = new Map<string, string>()
  const routes = new Hono()
  routes.use('/captcha/*', cors({ origin: PAGE_ORIGIN }))
  routes.get('/captcha/captcha.js', (c) => {
    // The function's source becomes a script that calls itself; JSON.stringify turns the base
    // address into a quoted literal.
    const source = `(${captchaScript.toString()})(${JSON.stringify(origin())})`
    return c.body(source, 200, { 'content-type': 'text/javascript; charset=utf-8' })
  })
  routes.post('/captcha/verify', (c) => {
    if (faults.current.captchaFails) return c.json({}, 403)
    const [ticket, randstr] = [randomUUID(), randomUUID().slice(0, 8)]
    tickets.set(ticket, randstr)
    return c.json({ ticket, randstr })
  })
  return {
    routes,
    redeem(ticket: string, randstr: string): boolean {
      const isKnown = tickets.has(ticket) && tickets.get(ticket) === randstr
      // Deleted whatever the outcome, so a wrong randstr spends the ticket too.
      tickets.delete(ticket)
      return isKnown
    },
  }
}

export type Captcha = ReturnType<typeof createCaptcha>
