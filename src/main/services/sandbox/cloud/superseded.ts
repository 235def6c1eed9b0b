/** For whoever waited for a session that another one has taken the place of. */
export const superseded = () =>
  Object.assign(new Error('会话连接已被新的连接取代'), {
    name: 'SessionSupersededError',
    code: 'session_superseded',
  })
