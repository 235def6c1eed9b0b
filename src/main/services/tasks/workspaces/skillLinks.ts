import {
  cpSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readlinkSync,
  rmSync,
  symlinkSync,
} from 'node:fs'
import path from 'node:path'
import { homeFolders } from '../../home/homeFolders'
import { hostLog } from '../../log/hostLog'

interface SkillLink {
  /** Inside the workspace. */
  relative: string
  /** The agent's own place: whatever stands there is replaced. */
  isReclaimed: boolean
}

/** Where agents look for skills. */
const SKILL_LINKS: SkillLink[] = [
  { relative: '.spindrel/skills', isReclaimed: true },
  { relative: 'skills', isReclaimed: false },
  { relative: '.claude/skills', isReclaimed: false },
  { relative: '.agents/skills', isReclaimed: false },
]

const LINK_TYPE = process.platform === 'win32' ? 'junction' : 'dir'

function leadsTo(link: string, store: string): boolean {
  try {
    return path.resolve(path.dirname(link), readlinkSync(link)) === store
  } catch {
    return false
  }
}

function link(target: string, store: string, isReclaimed: boolean): void {
  try {
    symlinkSync(store, target, LINK_TYPE)
    hostLog.info(`[Skills] 已链接: ${target} → ${store}`)
  } catch (error) {
    if (!isReclaimed) throw error
    hostLog.warn(`[Skills] 无法链接，改为复制: ${target}`, (error as Error).message)
    cpSync(store, target, { recursive: true, dereference: true })
  }
}

function ensureSingleSkillsLink(target: string, store: string, isReclaimed: boolean): void {
  mkdirSync(path.dirname(target), { recursive: true })
  const found = lstatSync(target, { throwIfNoEntry: false })
  if (found?.isSymbolicLink() && leadsTo(target, store)) return
  if (found && !found.isSymbolicLink() && !isReclaimed)
    return hostLog.warn(`[Skills] 已有同名目录，跳过: ${target}`)
  // Of a link only the link itself.
  if (found) rmSync(target, { recursive: true, force: true })
  link(target, store, isReclaimed)
}

/** Lets an agent find the installed skills inside its working folder. */
export function ensureSkillsDirSymlink(workspaceDir: string): void {
  const store = path.resolve(homeFolders.skills())
  for (const { relative, isReclaimed } of SKILL_LINKS) {
    const target = path.join(workspaceDir, relative)
    try {
      ensureSingleSkillsLink(target, store, isReclaimed)
    } catch (error) {
      hostLog.warn(`[Skills] ${target}:`, (error as Error).message)
    }
  }
}

/** The folder of a session, which may hold attachments before its agent first works there. */
export function prepareSessionWorkspace(folder: string): string {
  mkdirSync(folder, { recursive: true })
  if (!existsSync(path.join(folder, '.spindrel'))) ensureSkillsDirSymlink(folder)
  return folder
}
