/*
 * Recognises and creates the error for a sandbox whose file system can't be written, by code or by
 * wording, in nested errors too.
 */
import { someErrorText } from './errorNodes'

export const SANDBOX_READONLY_FS_CODE = 'sandbox_readonly_fs'
/**
 * The words 文件系统只读 in it match READONLY_FS_RE, so the error is still known where only its text
 * arrives.
 */
const SANDBOX_READONLY_FS_MESSAGE =
  '沙箱磁盘异常（文件系统只读），当前对话无法继续。新建对话会自动使用新沙箱；若要在当前对话里继续，需要换一个新沙箱，本对话已有的历史记录将无法恢复。'

const READONLY_FS_RE = /\bEROFS\b|read[-\s]?only\s+file\s*system|只读文件系统|文件系统只读/i

export const isSandboxReadonlyFsText = (text: string | undefined): boolean =>
  Boolean(text) && READONLY_FS_RE.test(text!)

export const isSandboxReadonlyFsError = (error: unknown): boolean =>
  someErrorText(error, isSandboxReadonlyFsText, (code) => code === SANDBOX_READONLY_FS_CODE)

export const createSandboxReadonlyFsError = (cause: unknown): Error =>
  Object.assign(new Error(SANDBOX_READONLY_FS_MESSAGE, { cause }), {
    name: 'SandboxReadonlyFsError',
    code: SANDBOX_READONLY_FS_CODE,
  })
