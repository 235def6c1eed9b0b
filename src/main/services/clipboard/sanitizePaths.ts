import { realpath, stat } from 'node:fs/promises'
import path from 'node:path'

const MAX_FILE_COUNT = 20

async function refusalOf(candidate: string): Promise<string | undefined> {
  if (!path.isAbsolute(candidate)) return '非绝对路径'
  try {
    return (await stat(candidate)).isFile() ? undefined : '不是常规文件'
  } catch (error) {
    return (error as Error).message
  }
}

/** Real paths of regular files, each once; the others with the reason why they were dropped. */
export async function sanitizePaths(candidates: string[]) {
  const accepted = new Set<string>()
  const dropped: string[] = []
  for (const candidate of candidates) {
    const refusal =
      accepted.size >= MAX_FILE_COUNT
        ? `超过单批 ${MAX_FILE_COUNT} 个上限`
        : await refusalOf(candidate)
    if (refusal) dropped.push(`${candidate}(${refusal})`)
    else accepted.add(await realpath(candidate))
  }
  return { accepted: [...accepted], dropped }
}
