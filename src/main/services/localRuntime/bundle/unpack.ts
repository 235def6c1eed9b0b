/** Unpacks an archive into a folder, tells how many files are there, and answers how many it were. */
export type Unpack = (
  archive: string,
  folder: string,
  onFiles: (count: number) => void,
) => Promise<number>
