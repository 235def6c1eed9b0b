import { existsSync } from 'node:fs'
import { mkdir, rename, rm } from 'node:fs/promises'
import path from 'node:path'
import { retryWhileBusy } from './retryWhileBusy'

/** Hidden, so that nobody who lists the folder's neighbours takes them for one. */
const beside = (folder: string, kind: 'staging' | 'replaced') =>
  path.join(path.dirname(folder), `.${kind}.${path.basename(folder)}`)

const remove = (folder: string) => rm(folder, { recursive: true, force: true })

/** After a kill in the middle of a change: the old folder comes back unless the new one is there. */
export async function recoverFolder(folder: string): Promise<void> {
  const old = beside(folder, 'replaced')
  if (!existsSync(old)) return
  if (existsSync(folder)) await remove(old)
  else await retryWhileBusy(() => rename(old, folder))
}

/** Moves a whole folder into another one's place; when that fails, the old one stays. */
export async function moveInto(folder: string, whole: string): Promise<void> {
  const old = beside(folder, 'replaced')
  const waste = beside(folder, 'staging')
  await recoverFolder(folder)
  if (existsSync(folder)) await retryWhileBusy(() => rename(folder, old))
  try {
    await retryWhileBusy(() => rename(whole, folder))
  } catch (error) {
    await recoverFolder(folder)
    throw error
  }
  if (!existsSync(old)) return
  // In one step, since what is half deleted must never come back.
  await rename(old, waste).catch(() => {})
  // Whoever still holds one of its files keeps it a while; the next change removes it.
  for (const left of [waste, old]) await remove(left).catch(() => {})
}

/**
 * Makes a folder anew: `fill` puts everything into a place beside it. Until that is whole, and whenever
 * it fails, the old one stays. Only one such change of a folder may run at a time.
 */
export async function replaceFolder<T>(
  folder: string,
  fill: (staging: string) => Promise<T>,
): Promise<T> {
  const staging = beside(folder, 'staging')
  await remove(staging)
  try {
    await retryWhileBusy(() => mkdir(staging, { recursive: true }))
    const result = await fill(staging)
    await moveInto(folder, staging)
    return result
  } finally {
    await remove(staging).catch(() => {})
  }
}
