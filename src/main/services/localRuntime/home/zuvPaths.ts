import { existsSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { getShell } from '../../../../shell'
import { homeFolders } from '../../home/homeFolders'

/** The only version of the runtime that this program speaks to. */
export const ZUV_PINNED_VERSION = '0.2.1-rc.3'
export const ZUV_PACKAGE_RELATIVE = path.join('node_modules', '@zuv-host', 'zuv')

export interface ZuvPaths {
  /** Of the runtime's own files. */
  root: string
  entry: string
  nodeBinary: string
  version: string
  /** What the runtime keeps. */
  home: string
  agentsHome: string
  deployPatch: string
  agentsMd: string
  sessionsDir: string
  skillsDir: string
  attachmentsDir: string
}

const POSIX_NODES = ['node/bin/node', 'node/node.exe', 'node/bin/node.exe']
const WINDOWS_NODES = ['node/node.exe', 'node/bin/node', 'node/bin/node.exe']

export const nodeCandidates = (platform: string = os.platform()) =>
  platform === 'win32' ? WINDOWS_NODES : POSIX_NODES

/** The interpreter that belongs to the runtime. */
export function resolveNodeBinaryPath(root: string, platform?: string): string {
  const candidates = nodeCandidates(platform).map((name) => path.join(root, name))
  return candidates.find((file) => existsSync(file)) ?? candidates[0]!
}

let packagedRoot: string | undefined

/** Where the runtime of an installed program was unpacked. */
export function setPackagedRuntimeRoot(root: string): void {
  packagedRoot = root
}

function runtimeRoot(): string {
  const { isPackaged, paths } = getShell()
  if (!isPackaged) return path.join(paths.app, 'zuv-runtime')
  return packagedRoot ?? path.join(paths.resources, 'zuv', 'runtime')
}

export function resolveZuvPaths(home = homeFolders.appData()): ZuvPaths {
  const root = runtimeRoot()
  return {
    root,
    entry: path.join(root, ZUV_PACKAGE_RELATIVE, 'lib', 'bin.js'),
    nodeBinary: resolveNodeBinaryPath(root),
    version: ZUV_PINNED_VERSION,
    home,
    agentsHome: path.join(home, 'agents'),
    deployPatch: path.join(home, 'profiles', 'web', 'qf-deploy.patch.yml'),
    agentsMd: path.join(home, 'AGENTS.md'),
    sessionsDir: path.join(home, 'sessions'),
    skillsDir: path.join(home, 'skills'),
    attachmentsDir: path.join(home, 'attachments'),
  }
}

/** What the runtime notes of each session, for lists. */
export const projectionCacheDir = (home: string) =>
  path.join(home, 'storages', 'session_projcache', 'sessions')
