import path from 'node:path'
import { fileURLToPath } from 'node:url'

/** Folder of the host program; its pages, bridges and pictures lie beside it. */
export const PROGRAM_FOLDER = path.dirname(fileURLToPath(import.meta.url))

export const programFile = (name: string) => path.join(PROGRAM_FOLDER, name)
