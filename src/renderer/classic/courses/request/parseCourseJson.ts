import { jsonrepair } from 'jsonrepair'
import { messageOf } from '../../../../shared/messageOf'
import { say } from '../say'

/** Agents forget quotes and commas; undefined for what can't be mended either. */
export function parseCourseJson(text: string, filePath: string): unknown {
  try {
    return JSON.parse(text)
  } catch {}
  try {
    const value: unknown = JSON.parse(jsonrepair(text))
    say(`JSON 修复后解析成功: ${filePath}`)
    return value
  } catch (error) {
    say(`JSON 修复后仍解析失败: ${filePath} ${messageOf(error)}`)
    return undefined
  }
}
