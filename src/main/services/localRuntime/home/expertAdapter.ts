import { cpSync, existsSync, rmSync } from 'node:fs'
import path from 'node:path'
import { messageOf } from '../../../../shared/messageOf'

const EXPERT_ADAPTER_DIRNAME = 'corvale-expert-adapter'

/** Copies the plug-in that gives experts to sessions; answers where it lies, seen from the profile. */
export function stageExpertAdapter(root: string, profileDir: string): string | undefined {
  const source = path.join(root, 'plugins', EXPERT_ADAPTER_DIRNAME)
  if (!existsSync(path.join(source, 'lib', 'index.js'))) return undefined
  const target = path.join(profileDir, EXPERT_ADAPTER_DIRNAME)
  try {
    rmSync(target, { recursive: true, force: true })
    cpSync(source, target, { recursive: true })
    return `./${EXPERT_ADAPTER_DIRNAME}/lib/index.js`
  } catch (error) {
    console.warn(`[zuv] 专家适配组件同步失败：${messageOf(error)}`)
    return undefined
  }
}
