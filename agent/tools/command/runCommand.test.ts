/*
 * Runs real commands through /bin/sh and checks the output that runCommand hands back, both for
 * what a terminal would show and for its length.
 */
import { expect, test } from 'vitest'
import { runCommand } from './runCommand'

// Of 40000 zeros, 15000 stay at either end, so 10000 are left out.
test.each([
  [
    'colours and a progress',
    String.raw`'\033[31mRed\033[0m\n10%%\r20%%\r\nDone\n'`,
    'Red\n20%\r\nDone\n',
  ],
  ['more than anybody reads', `'%040000d'`, /^0{15000}\n\(10000 characters left out\)\n0{15000}$/],
])('of %s is told what matters', async (_what, written, told) => {
  const command = { args: ['-c', `printf ${written}`], cwd: '.', env: process.env }
  const signal = new AbortController().signal
  const outcome = await runCommand({ program: '/bin/sh', ...command, limitMs: 60_000, signal })
  if (typeof told === 'string') expect(outcome.output).toBe(told)
  else expect(outcome.output).toMatch(told)
})
