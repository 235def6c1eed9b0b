/*
 * Works out where the program keeps its data and finds its resources, version and packaging mark
 * under the application's root. It creates no folders.
 */
import { existsSync, readFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import type { ShellPaths } from '../types'

const FOLDER_NAME = 'quenloft'

function dataFolder(home: string): string {
  // `||` makes an empty variable count as unset; otherwise the data folder would become relative.
  const { platform, env } = process
  if (platform === 'win32') return env.APPDATA || path.join(home, 'AppData/Roaming')
  if (platform === 'darwin') return path.join(home, 'Library/Application Support')
  return env.XDG_CONFIG_HOME || path.join(home, '.config')
}

export function resolvePaths(appRoot: string, userDataDir?: string): ShellPaths {
  const home = os.homedir()
  // A given folder is used as it is, without `FOLDER_NAME`, and a relative one is resolved against
  // the working directory.
  const userData = userDataDir
    ? path.resolve(userDataDir)
    : path.join(dataFolder(home), FOLDER_NAME)
  return {
    userData,
    logs: path.join(userData, 'logs'),
    temp: os.tmpdir(),
    home,
    resources: path.join(appRoot, 'resources'),
    app: appRoot,
  }
}

export const packageVersion = (appRoot: string): string =>
  JSON.parse(readFileSync(path.join(appRoot, 'package.json'), 'utf8')).version

/** The packaging step puts this file beside the program. */
export const isPackagedBuild = (appRoot: string) => existsSync(path.join(appRoot, 'packaged.json'))
