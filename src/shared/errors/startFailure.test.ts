/*
 * Checks that a failed start is told by its cause when the system call and path make it clear, and
 * otherwise in the system's own words.
 */
import { expect, test } from 'vitest'
import { describeStartFailure } from './startFailure'

// The folder named is the parent of the path, with either separator. ENOSPC means a full disk for
// a write but not for a watch.
test.each([
  [{ code: 'ENOSPC', syscall: 'write' }, 'The disk is full'],
  [{ code: 'EROFS', syscall: 'mkdir', path: '/home/ann/.corvale' }, 'The folder /home/ann can'],
  [{ code: 'ENOENT', syscall: 'mkdir', path: '/home/ann/.corvale' }, 'The folder /home/ann can'],
  [
    { code: 'EACCES', syscall: 'open', path: 'C:\\Users\\ann\\lock' },
    'The folder C:\\Users\\ann can',
  ],
  [{ code: 'ENOSPC', syscall: 'watch', path: '/home/ann' }, 'as the system says'],
  [{ code: 'EACCES', syscall: 'spawn chromium', path: 'chromium' }, 'as the system says'],
  [{ code: 'EACCES', syscall: 'listen' }, 'as the system says'],
])('%j is told as "%s..."', (details, told) => {
  const failure = Object.assign(new Error('as the system says'), details)
  expect(describeStartFailure(failure)).toContain(told)
})
