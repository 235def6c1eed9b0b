import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { readKept } from '../../../files/readKept'
import { writeWhole } from '../../../files/writeWhole'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'

const file = () => path.join(getShell().paths.home, '.corvale', 'models.json')

/** The user's own model list, whose records the host does not read. */
export const customModelsService = {
  async list() {
    if (!existsSync(file())) return { success: true, models: [] }
    try {
      const models: unknown = JSON.parse(readFileSync(file(), 'utf8'))
      return { success: true, models: Array.isArray(models) ? models : [] }
    } catch (error) {
      const { message } = error as Error
      hostLog.error(`[CustomModels] 读取 models.json 失败: ${message}`)
      return { success: false, error: message, models: [] }
    }
  },

  async save(models: unknown[]) {
    try {
      // What the user wrote by hand and misspelt is put aside, not lost.
      readKept(file(), Array.isArray)
      writeWhole(file(), `${JSON.stringify(models, null, 2)}\n`)
      hostLog.info(`[CustomModels] 已保存 ${models.length} 个模型`)
      return { success: true }
    } catch (error) {
      const { message } = error as Error
      hostLog.error(`[CustomModels] 写入 models.json 失败: ${message}`)
      return { success: false, error: message }
    }
  },
}
