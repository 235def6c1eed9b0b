import { Hono } from 'hono'
import type { Accounts } from '../accounts'
import { SCHOOL } from '../accounts'
import { ANONYMOUS_TOKEN_PREFIX } from '../../src/shared/constants'

/** The user's record, and an update check that never offers anything. */
export function userRoutes(accounts: Accounts) {
  const app = new Hono()
  app.post('/zobrin/token/v1/userinfo', (c) => {
    const user = accounts.userOf(c.req.header('authorization'))
    if (!user) return c.json({ code: 401, msg: 'token expired' }, 401)
    const data = {
      user_id: user.userId,
      username: user.name,
      school_name: SCHOOL.name,
      school_code: SCHOOL.code,
      school_id: SCHOOL.id,
      role_id: user.roleId,
      avatar: '',
      school_logo: '',
      enterprise_id: SCHOOL.id,
      user_label: user.roleId === 2 ? 'teacher' : 'student',
    }
    return c.json({ code: 0, data })
  })

  app.post('/zobrin/scrivell/v1/qf/check_update', async (c) => {
    const token = c.req.header('authorization') ?? ''
    if (token && !token.startsWith(ANONYMOUS_TOKEN_PREFIX) && !accounts.userOf(token))
      return c.json({ code: 401, msg: 'token expired' }, 401)
    const { current_version: version = '' } = await c.req.json().catch(() => ({}))
    return c.json({
      has_update: false,
      latest_version: version,
      download_url: '',
      release_notes: '',
      force_update: false,
    })
  })
  return app
}
