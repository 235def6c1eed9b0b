import { systemCommands } from '../system/run'

const hasOnlyAscii = (text: string) => /^[\x20-\x7e]*$/.test(text)

function systemCharset(): string {
  try {
    return systemCommands.runSync('locale', ['charmap']).toString().trim()
  } catch {
    return ''
  }
}

/**
 * On Linux the browser reads paths in the system's character set. Where that is not UTF-8, a profile
 * below a folder such as `/home/张三` would stay closed, and the window blank.
 */
export function browserEnvironment(
  profile: string,
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
  charset = systemCharset,
): NodeJS.ProcessEnv {
  if (platform !== 'linux' || hasOnlyAscii(profile) || charset() === 'UTF-8') return env
  return { ...env, LC_ALL: 'C.UTF-8', LANGUAGE: env.LANGUAGE || env.LC_ALL || env.LANG }
}
