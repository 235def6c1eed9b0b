/*
 * Implements the task operations on folders in the user's home: create, find, delete, list and
 * preview. Most go through folderOf, which asks the index for the task's folder and gives a new
 * task its name on the way. Deleting uses knownDirName instead, so that a task without a folder
 * does not get a name just to be removed.
 */
import { existsSync, mkdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import type { TaskService } from '../../../shared/hostServices'
import { homeFolders } from '../home/homeFolders'
import { hostLog } from '../log/hostLog'
import { previewPptx } from './previews/pptx/previewPptx'
import { readTaskFile } from './previews/readTaskFile'
import { forgetTaskDir, getTaskDirPath, knownDirName } from './taskIndex'
import { listFilesRecursive } from './taskTree'
import { ensureSkillsDirSymlink } from './workspaces/skillLinks'
import { ensureWorkspaceSettings } from './workspaces/workspaceSettings'

function folderOf(taskId: string): string {
  if (!taskId || typeof taskId !== 'string') throw new Error('缺少 taskId')
  return getTaskDirPath(taskId)
}

/** A task's folder in the user's home, with the skills and settings that an agent needs there. */
export function ensureTaskWorkspace(taskId: string): string {
  const folder = folderOf(taskId)
  // The folder must exist before the links and settings are put into it.
  mkdirSync(folder, { recursive: true })
  ensureSkillsDirSymlink(folder)
  ensureWorkspaceSettings(folder, '[TaskWS]')
  return folder
}

/**
 * The name is joined to the tasks folder and removed with its content, so an empty one would
 * remove the folders of all tasks. A leading dot also rules out the index file.
 */
const isFolderName = (name: string) => name !== '' && !/^\.|[/\\\0]/.test(name)

export const taskService = {
  createDir: async (taskId) => ensureTaskWorkspace(taskId),

  async getDir(taskId) {
    try {
      return folderOf(taskId)
    } catch (error) {
      hostLog.warn('[Task] getDir:', (error as Error).message)
      return null
    }
  },

  async delete(taskId) {
    const known = knownDirName(taskId)
    // Earlier versions named the folder like the task.
    const name = known ?? String(taskId ?? '')
    if (isFolderName(name))
      await rm(path.join(homeFolders.tasks(), name), { recursive: true, force: true })
    // The entry goes after the folder: if rm throws, the index still knows the name and the
    // deletion can be repeated.
    if (known) forgetTaskDir(taskId)
    return { success: true }
  },

  async listFiles(taskId) {
    const folder = folderOf(taskId)
    // A task can have a name in the index before its folder exists; it then lists as empty.
    return existsSync(folder) ? listFilesRecursive(folder) : []
  },

  readFile: async (taskId, filePath) => readTaskFile(folderOf(taskId), filePath),
  previewPptx: async (taskId, filePath) => previewPptx(folderOf(taskId), filePath),
} satisfies TaskService
