import { accessSync, constants } from 'node:fs'
import path from 'node:path'
import known from './browsers.json'

const isProgram = (file: string) => {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The setting wins, then PATH, then the usual places of the system. */
export function findBrowser(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
  exists = isProgram,
): string {
  if (env.QUENLOFT_BROWSER) return env.QUENLOFT_BROWSER
  const folders = (env.PATH ?? '').split(path.delimiter).filter(Boolean)
  const places = (known.places as Record<string, string[]>)[platform] ?? []
  const candidates = [
    ...folders.flatMap((folder) => known.names.map((name) => path.join(folder, name))),
    ...places.map((place) => place.replace(/%([^%]+)%/g, (_, name: string) => env[name] ?? '')),
  ]
  const found = candidates.find(exists)
  if (!found)
    throw new Error(
      'No Chromium-family browser was found. Install Chromium, Chrome or Edge, or name one in QUENLOFT_BROWSER.',
    )
  return found
}
