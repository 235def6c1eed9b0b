/*
 * Stores a user's lessons and gives back their ids. A request passes the checks for markup and
 * title and a possible fault before anything is written, so a turned-down request leaves no trace.
 * Creating and updating share the one route, and the id in the request decides between them.
 */
import { randomBytes } from 'node:crypto'
import { Hono } from 'hono'
import type { Accounts } from '../accounts'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

interface Page {
  widget?: { html?: string }
}

interface LessonRequest {
  id?: string
  title?: string
  pages?: Page[]
  [field: string]: unknown
}

export interface Lesson extends LessonRequest {
  id: string
  userId: string
  version: number
}

/** Markup that stands in a request as it is looks like an attack to what guards real backends. */
const hasMarkup = ({ pages = [] }: LessonRequest) =>
  pages.some((page) => /[<>"']/.test(page.widget?.html ?? ''))

/** The lessons that a user's courses have become. */
export function lessonRoutes({ dataDir, faults }: ServiceContext, accounts: Accounts) {
  const store = createStore<{ lessons: Record<string, Lesson> }>(dataDir, 'lessons', {
    lessons: {},
  })
  const app = new Hono()

  app.post('/zobrin/qf/course/v1/lessons/create', async (c) => {
    const request = await c.req.json<LessonRequest>()
    if (hasMarkup(request)) return c.text('Forbidden', 403)
    // The error stands in the body only; the HTTP status stays 200.
    if (!request.title) return c.json({ code: 400, msg: '课程缺少标题' })
    if (faults.take('lessonsWithoutId')) return c.json({ code: 0, data: { lesson: {} } })
    const { userId } = accounts.userOf(c.req.header('authorization'))!
    const id = store.change(({ lessons }) => {
      const known = lessons[request.id ?? '']
      const own = known?.userId === userId ? known : undefined
      // An id that is unknown or belongs to another user isn't taken over: the lesson gets a fresh
      // one of 16 hex digits.
      const lessonId = own?.id ?? randomBytes(8).toString('hex')
      // Replaces the whole lesson, so fields left out now are gone. The id and user come after the
      // spread and win over the request's. Version 3 becomes 4, a new lesson starts at 1.
      lessons[lessonId] = { ...request, id: lessonId, userId, version: (own?.version ?? 0) + 1 }
      return lessonId
    })
    return c.json({ code: 0, data: { lesson: { id } } })
  })
  return app
}
