import { systemCommands } from '../system/run'

const IS_LOCALE_NAME =
  /^(LANG|LC_(ALL|CTYPE|NUMERIC|TIME|COLLATE|MONETARY|MESSAGES|PAPER|NAME|ADDRESS|TELEPHONE|MEASUREMENT|IDENTIFICATION))$/

/** `zh_CN.UTF-8` is listed as `zh_CN.utf8`. */
const listed = (name: string) => name.replace(/\.utf-?8$/i, '.utf8')

function systemLocales(): string[] {
  try {
    return systemCommands.runSync('locale', ['-a']).toString().split('\n').map(listed)
  } catch {
    return []
  }
}

/**
 * On Linux the browser reads paths in the character set of the locale. Where that isn't UTF-8, or where
 * one of the names has no locale, files with Chinese names can't be attached, and a profile below a
 * folder such as `/home/张三` stays closed.
 */
export function browserEnvironment(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
  listLocales = systemLocales,
): NodeJS.ProcessEnv {
  if (platform !== 'linux') return env
  const locales = listLocales().filter((name) => name.endsWith('.utf8'))
  const named = Object.keys(env).filter((name) => env[name] && IS_LOCALE_NAME.test(name))
  const isWhole = named.every((name) => locales.includes(listed(env[name]!)))
  if (isWhole && (env.LANG || env.LC_ALL)) return env
  const usual = 'C.utf8'
  return {
    ...env,
    LC_ALL: locales.includes(usual) ? usual : (locales[0] ?? usual),
    LANGUAGE: env.LANGUAGE || env.LC_ALL || env.LC_MESSAGES || env.LANG,
  }
}
