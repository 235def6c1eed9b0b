export interface FolderContent<Folder, File> {
  folders: Folder[]
  files: File[]
}

/** One large folder must not keep the others beside it from being read. */
const LARGEST_SHARE = 0.1

/**
 * The files below a folder, level by level and there the smallest folder first: what a limit leaves out lies
 * deepest, in the largest folders.
 */
export async function listNearestFirst<Folder, File>(
  top: Folder,
  { levels, limit }: { levels: number; limit: number },
  read: (folder: Folder) => Promise<FolderContent<Folder, File>>,
): Promise<File[]> {
  const files: File[] = []
  let level = [top]
  for (let depth = 0; depth < levels && files.length < limit; depth++) {
    const found: FolderContent<Folder, File>[] = []
    let expected = files.length
    for (const folder of level) {
      if (expected >= limit) break
      const content = await read(folder)
      found.push(content)
      expected += Math.min(content.files.length, limit * LARGEST_SHARE)
    }
    found.sort((one, other) => one.files.length - other.files.length)
    for (const content of found)
      for (const file of content.files) if (files.length < limit) files.push(file)
    level = found.flatMap(({ folders }) => folders)
  }
  return files
}
