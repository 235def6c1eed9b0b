/**
 * Writes moments in the user's local time, as a short clock time or as a tag with weekday, date,
 * time and offset that goes in front of a prompt.
 */
const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']

const pad = (value: number) => String(value).padStart(2, '0')

export const formatTime = (time: number): string =>
  new Date(time).toLocaleTimeString('zh-CN', { hour: '2-digit', minute: '2-digit', hour12: false })

/** Tells the agent when the user wrote, in the user's own time zone. */
export function getCurrentTimeTag(): string {
  const now = new Date()
  const day = [now.getFullYear(), pad(now.getMonth() + 1), pad(now.getDate())].join('-')
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(pad).join(':')
  // getTimezoneOffset is negative east of Greenwich, so the sign is turned: -330 becomes 330 and
  // is written as +0530.
  const east = -now.getTimezoneOffset()
  const offset = Math.abs(east)
  const zone = `${east < 0 ? '-' : '+'}${pad(Math.floor(offset / 60))}${pad(offset % 60)}`
  return `<current_time>${WEEKDAYS[now.getDay()]}, ${day} ${time} (GMT${zone})</current_time>`
}

/**
 * An empty prompt stays empty and gets no tag.
 */
export const prependCurrentTime = (prompt: string): string =>
  prompt ? `${getCurrentTimeTag()}\n${prompt}` : prompt
