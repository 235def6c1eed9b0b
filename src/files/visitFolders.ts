/** Goes through folders level by level; `read` answers the folders in one. What it leaves out lies deepest. */
export async function visitFolders<Folder>(
  top: Folder,
  levels: number,
  read: (folder: Folder) => Promise<Folder[]>,
): Promise<void> {
  let level = [top]
  for (let depth = 0; depth < levels; depth++) {
    const next: Folder[] = []
    for (const folder of level) next.push(...(await read(folder)))
    level = next
  }
}
