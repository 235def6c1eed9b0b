import { existsSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import path from 'node:path'

const beside = (folder: string, kind: string) =>
  path.join(path.dirname(folder), `.${path.basename(folder)}.${kind}`)

/** After a kill in the middle of a change: the old folder comes back unless the new one is there. */
export async function recoverFolder(folder: string): Promise<void> {
  const old = beside(folder, 'replaced')
  if (!existsSync(old)) return
  if (existsSync(folder)) await rm(old, { recursive: true, force: true })
  else await rename(old, folder)
}

/**
 * Makes a folder anew: `fill` puts everything into a place beside it. Until that is whole, and whenever
 * it fails, the old one stays. Only one such change of a folder may run at a time.
 */
export async function replaceFolder(
  folder: string,
  fill: (staging: string) => Promise<void>,
): Promise<void> {
  const staging = beside(folder, 'staging')
  const old = beside(folder, 'replaced')
  await recoverFolder(folder)
  await rm(staging, { recursive: true, force: true })
  try {
    await mkdir(staging, { recursive: true })
    await fill(staging)
    if (existsSync(folder)) await rename(folder, old)
    await rename(staging, folder).catch(async (error: unknown) => {
      await recoverFolder(folder)
      throw error
    })
  } finally {
    await rm(staging, { recursive: true, force: true })
  }
  // Whoever still holds one of its files keeps it a while; the next change removes it.
  await rm(old, { recursive: true, force: true }).catch(() => {})
}
