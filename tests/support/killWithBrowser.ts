import type { Program } from './launchProgram'

export async function browserProcess({ browser }: Program): Promise<number> {
  const session = await browser.target().createCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  return processInfo.find(({ type }) => type === 'browser')!.id
}

/** As when the machine loses its power: page storage has no time to reach the disk. */
export async function killWithBrowser(program: Program): Promise<void> {
  const browserId = await browserProcess(program)
  process.kill(program.processId, 'SIGKILL')
  process.kill(browserId, 'SIGKILL')
  await program.exited
}
