import { messageOf } from '../../../../shared/messageOf'
import type { ZuvRuntimeCapability } from '../../../../shared/push'
import { readRuntimeManifest, verifyRuntimeManifest } from '../home/runtimeManifest'
import { ZUV_PINNED_VERSION } from '../home/zuvPaths'

const ZUV_SUPPORTED_TARGETS = [
  'darwin-arm64',
  'darwin-x64',
  'win32-x64',
  'linux-x64',
  'linux-arm64',
]

interface ProbeOptions {
  runtimeRoot: string
  platform?: string
  arch?: string
  expectedVersion?: string
}

/** What keeps this machine from running tasks; undefined when nothing does. */
function findObstacle(root: string, target: string, version: string): string | undefined {
  if (!ZUV_SUPPORTED_TARGETS.includes(target)) {
    const supported = ZUV_SUPPORTED_TARGETS.join(' / ')
    return `当前平台 ${target} 不支持本地任务（已支持：${supported}），请使用云端任务`
  }
  const reading = readRuntimeManifest(root)
  if ('error' in reading) return reading.error
  const { platform, arch } = reading.manifest
  if (platform && arch && `${platform}-${arch}` !== target)
    return `运行时与当前平台不匹配：清单为 ${platform}-${arch}，当前为 ${target}，请重新执行 npm run build`
  return verifyRuntimeManifest(root, version)
}

/** Without a reason, tasks can run here. */
function describe(options: ProbeOptions, reason = ''): ZuvRuntimeCapability {
  const { platform = process.platform, arch = process.arch } = options
  const { expectedVersion = ZUV_PINNED_VERSION } = options
  const target = `${platform}-${arch}`
  return {
    available: !reason,
    reason,
    platform,
    arch,
    target: ZUV_SUPPORTED_TARGETS.includes(target) ? target : '',
    version: reason ? '' : expectedVersion,
  }
}

export function evaluateCapability(options: ProbeOptions): ZuvRuntimeCapability {
  const { runtimeRoot, platform = process.platform, arch = process.arch } = options
  const { expectedVersion = ZUV_PINNED_VERSION } = options
  return describe(options, findObstacle(runtimeRoot, `${platform}-${arch}`, expectedVersion))
}

let last: { root: string; capability: ZuvRuntimeCapability } | undefined

/** Looks at each runtime once; at one that can't be read, as while a virus scanner holds it, again. */
export function probeZuvRuntimeCapability(runtimeRoot: string): ZuvRuntimeCapability {
  if (last?.root === runtimeRoot) return last.capability
  try {
    const capability = evaluateCapability({ runtimeRoot })
    last = { root: runtimeRoot, capability }
    return capability
  } catch (error) {
    return describe({ runtimeRoot }, `运行时无法读取：${messageOf(error)}`)
  }
}
