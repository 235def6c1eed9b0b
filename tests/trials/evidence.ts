import { writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Program } from '../support/launchProgram'

/** Leaves what can be seen of the program in a folder, to find out later what it waited for. */
export async function keepEvidence(program: Program, folder: string, name: string): Promise<void> {
  const file = (extension: string) => path.join(folder, `${name}.${extension}`)
  writeFileSync(file('txt'), program.output())
  const { page } = program
  await page.screenshot({ path: file('png') }).catch(() => {})
  const html = await page.content().catch((error: Error) => error.message)
  writeFileSync(file('html'), html)
}
