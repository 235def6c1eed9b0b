import type { ShellFrame } from '../../../shell'
import { devPageAddress } from '../config/devMode'

const originOf = (url: string) => (URL.canParse(url) ? new URL(url).origin : '')

/** Only the top frame of one of our own pages is served. */
export function validateSender(frame: ShellFrame | undefined): boolean {
  if (!frame || frame.parent) return false
  if (/^(file|app):\/\//.test(frame.url)) return true
  const development = originOf(devPageAddress())
  return development !== '' && originOf(frame.url) === development
}
