/*
 * Pins how thrown connect errors are sorted by path and elapsed time, and how a report words and
 * types them. The first table feeds `toConnectFailure`, the second `buildConnectFailureReport`,
 * partly with errors made by `toRpcError`.
 */
import { expect, test } from 'vitest'
import { buildConnectFailureReport, toConnectFailure, toRpcError } from './connectErrors'
import type { ConnectPath } from './connectErrors'

const named = (message: string, name = 'Error') => Object.assign(new Error(message), { name })
/**
 * In the code column this means that the thrown error itself comes back; in the cause column, that
 * no timeout cause is set.
 */
const SAME = undefined

test.each<[string, Error, ConnectPath, number, string | undefined, string | undefined]>([
  [
    'refused',
    named('ACP connect failed: Failed to connect (HTTP 503)'),
    'connect',
    0,
    'session_connect_failed',
    SAME,
  ],
  [
    'silent',
    named('gone', 'TimeoutError'),
    'connect',
    10_000,
    'session_connect_timeout',
    'timeout_no_response',
  ],
  ['late', named('timeout'), 'restore', 5_000, 'session_load_timeout', 'network_error'],
  [
    'late at last',
    named('timeout'),
    'restore',
    36_000,
    'session_load_timeout',
    'timeout_no_response',
  ],
  [
    'not created',
    named('Failed to create session'),
    'connect',
    0,
    'session_connect_timeout',
    'network_error',
  ],
  ['not created, seen by a restore', named('Failed to create session'), 'restore', 0, SAME, SAME],
  ['refused by the agent', named('Failed to load session, code: -3'), 'restore', 0, SAME, SAME],
  ['a gateway that timed out', named('HTTP 504 timeout'), 'connect', 0, SAME, SAME],
])('%s', (_, thrown, path, elapsed, code, cause) => {
  const { error, timeoutCause } = toConnectFailure(thrown, path, elapsed)
  expect(timeoutCause).toBe(cause)
  // Identity is checked on purpose: an unrecognised failure passes through unwrapped, while a
  // recoded one carries the original as its `cause`.
  if (code) expect(error).toMatchObject({ code, cause: thrown })
  else expect(error).toBe(thrown)
})

// A message of one blank is trimmed to nothing, so that row expects the wording without a reason.
test.each([
  [toRpcError(-32006, 'x', null), 'rpc', '沙箱环境初始化失败，请重试（错误码：-32006）'],
  [toRpcError(-1, ' busy ', null), 'rpc', '沙箱服务返回错误（-1）：busy'],
  [toRpcError(-1, ' ', null), 'rpc', '沙箱服务返回错误（-1），请重试'],
  [named('signal is aborted'), 'abort', 'signal is aborted'],
  [named('timed out'), 'timeout', 'timed out'],
])('a failed connect is reported: %s', (error, error_type, message) => {
  const report = buildConnectFailureReport({ error, stage: 'init' })
  expect(report).toMatchObject({ stage: 'init', attempt: 1, error_type, message })
})
