import { existsSync, statSync } from 'node:fs'
import path from 'node:path'
import type { CourseAssetRequest, CourseService } from '../../../shared/hostServices'
import { homeFolders } from '../home/homeFolders'
import { isInsideRoot } from '../system/insideRoot'
import { getTaskDirName } from '../tasks/taskIndex'
import { uploadFileToVambo } from './uploadFileToVambo'

const refused = (error: string) => ({ success: false, url: '', error })

export const courseService = {
  async uploadAsset(request: Partial<CourseAssetRequest> = {}) {
    const { taskId, relativePath, fileName, authToken } = request
    if (!taskId || !relativePath) return refused('缺少 taskId 或 relativePath')
    try {
      const taskFolder = getTaskDirName(taskId)
      const root = path.join(homeFolders.tasks(), taskFolder)
      const localPath = path.resolve(root, relativePath)
      if (!isInsideRoot(root, localPath)) return refused('非法路径')
      if (!existsSync(localPath)) return refused('文件不存在')
      const folder = path.dirname(localPath)
      const result = await uploadFileToVambo({
        localPath,
        fileName: fileName || path.basename(localPath),
        authToken,
        isPublic: true,
        zipIfFolder: false,
        logTag: '[CourseAsset]',
        // Files of one name in several folders would else take each other's place.
        specifyDir: path.posix.join(taskFolder, ...path.relative(root, folder).split(path.sep)),
      })
      return { ...result, size: statSync(localPath).size }
    } catch (error) {
      return refused((error as Error).message)
    }
  },
} satisfies CourseService
