/*
 * Reads the manifest in the runtime's root and checks the files there against it. Problems come
 * back as text instead of being thrown, and the first one found ends the check: manifest, version,
 * entry, hash, then the Node binary.
 */
import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { messageOf } from '../../../../shared/messageOf'
import { nodeCandidates, resolveNodeBinaryPath } from './zuvPaths'

export const RUNTIME_MANIFEST_FILENAME = 'runtime-manifest.json'
const BUILD_HINT = '请先执行 npm run build 构建本地运行时'

/** What the build tells of a runtime; its paths lead from the root. */
export interface RuntimeManifest {
  version?: string
  entry?: string
  entryHash?: string
  nodeBinary?: string
  platform?: string
  arch?: string
  fileCount?: number
}

type ManifestReading = { manifest: RuntimeManifest } | { error: string }

export function readRuntimeManifest(root: string): ManifestReading {
  const file = path.join(root, RUNTIME_MANIFEST_FILENAME)
  if (!existsSync(file)) return { error: `缺少运行时清单：${file}（${BUILD_HINT}）` }
  try {
    return { manifest: JSON.parse(readFileSync(file, 'utf8')) as RuntimeManifest }
  } catch (error) {
    return { error: `运行时清单无法解析：${messageOf(error)}` }
  }
}

/**
 * Gives lower-case hex, so an entryHash in capitals would not match.
 */
const sha256 = (file: string) => createHash('sha256').update(readFileSync(file)).digest('hex')

/** What keeps a runtime from being started; undefined when nothing does. */
export function verifyRuntimeManifest(root: string, expectedVersion: string): string | undefined {
  const reading = readRuntimeManifest(root)
  if ('error' in reading) return reading.error
  const { version, entry, entryHash, nodeBinary = '', platform } = reading.manifest
  if (version !== expectedVersion)
    return `运行时版本不一致：manifest=${version}，pin=${expectedVersion}`
  if (!entry) return '运行时清单缺少 entry'
  const entryFile = path.join(root, entry)
  if (!existsSync(entryFile)) return `运行时 entry 不存在：${entryFile}`
  if (entryHash && sha256(entryFile) !== entryHash)
    return '运行时 entry hash 不匹配（文件被替换或清单过期）'
  // A binary that the manifest names settles it when it exists; otherwise the usual places are
  // tried, for the manifest's platform or, if it gives none, for the current one.
  if (nodeBinary && existsSync(path.join(root, nodeBinary))) return undefined
  const node = resolveNodeBinaryPath(root, platform)
  // Needs its own look at the disk, because resolveNodeBinaryPath falls back to the first
  // candidate when none exists.
  if (existsSync(node)) return undefined
  return `运行时 Node 不存在：${node}（候选：${nodeCandidates(platform).join(' / ')}；${BUILD_HINT}）`
}
