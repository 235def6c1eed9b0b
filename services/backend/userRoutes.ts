/*
 * Looks up the user behind the `authorization` header and replies with their name and role joined
 * to the one fixed school; a token without a user gets 401 both as status and as `code`.
 */
import { Hono } from 'hono'
import type { Accounts } from '../accounts'
import { SCHOOL } from '../accounts'

/** The user's record. */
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
  return app
}
