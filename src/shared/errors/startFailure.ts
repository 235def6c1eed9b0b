import { APP_NAME } from '../constants'

type SystemError = Error & { code?: string; syscall?: string; path?: string }

const FULL = ['ENOSPC', 'EDQUOT']
const REFUSED = ['EACCES', 'EPERM', 'EROFS']
/** Their codes mean something else: too many watched files, a program that may not run. */
const NO_FILE_WORK = /^(watch|spawn)/

/** Why a program can't start, in both languages: the user's choice may be what can't be read. */
export function describeStartFailure(error: SystemError): string {
  const { code = '', syscall = '', path, message } = error
  if (NO_FILE_WORK.test(syscall)) return message
  if (FULL.includes(code))
    return `磁盘空间不足，${APP_NAME}无法启动。请清理磁盘后重试。\nThe disk is full. Free up some space, then start again.`
  // What Node.js says of a folder and its parents on a read-only disk.
  const isRefused = REFUSED.includes(code) || (code === 'ENOENT' && syscall === 'mkdir')
  if (!path || !isRefused) return message
  const folder = path.replace(/[\\/][^\\/]*$/, '') || path
  return `${APP_NAME}无法读写文件夹 ${folder}。请检查其权限，以及磁盘是否为只读。\nThe folder ${folder} can't be read or written. Check its permissions, and whether its disk is read-only.`
}
