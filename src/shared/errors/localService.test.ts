/*
 * Checks which texts count as a failure of the local service, how such a failure is wrapped, and
 * how a sandbox with a read-only file system is recognised.
 */
import { expect, test } from 'vitest'
import { isLocalServiceErrorText, toLocalServiceError } from './localService'
import {
  createSandboxReadonlyFsError,
  isSandboxReadonlyFsError,
  isSandboxReadonlyFsText,
} from './readonlySandbox'

/**
 * One more than the 40 characters that the pattern allows between ECONNREFUSED and the address.
 */
const far = 'x'.repeat(41)

test.each([
  ['RPC session/new 返回非 JSON（status=502）：<html>', true],
  ['fetch failed', false],
  ['ZUV Host did not start', true],
  ['zuv 运行时尚未启动', true],
  ['ECONNREFUSED at 127.0.0.1', true],
  [`ECONNREFUSED ${far} 127.0.0.1`, false],
  ['127.0.0.1:4000 ECONNREFUSED', true],
  ['127.0.0.1 ECONNREFUSED', false],
  ['无法连接模型服务：connect ECONNREFUSED 127.0.0.1:11434', false],
  [toLocalServiceError('x').message, true],
])('%j comes from the local service: %s', (text, isLocal) => {
  expect(isLocalServiceErrorText(text)).toBe(isLocal)
})

test('a local failure is wrapped once and keeps its cause', () => {
  const cause = new Error('zuv host exited')
  const wrapped = toLocalServiceError(cause)
  expect(wrapped).toMatchObject({ code: 'local_service_error', cause })
  // Wrapping again hands back the same object, so the first cause isn't buried under a second
  // wrapper.
  expect(toLocalServiceError(wrapped)).toBe(wrapped)
})

test('a sandbox that can no longer write is known by text and by code, also after the channel', () => {
  const failure = createSandboxReadonlyFsError(new Error('EROFS'))
  expect(isSandboxReadonlyFsText(failure.message)).toBe(true)
  expect(isSandboxReadonlyFsText('Read-only filesystem')).toBe(true)
  expect(isSandboxReadonlyFsError({ error: { code: 'sandbox_readonly_fs' } })).toBe(true)
  // The code is compared with the sandbox's own alone; EROFS is looked for in message fields, not
  // in codes.
  expect(isSandboxReadonlyFsError({ code: 'EROFS' })).toBe(false)
})
