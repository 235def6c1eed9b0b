import { forgetRecord, keepRecord, readRecord } from '../../artifacts/keptRecords'
import { createWorkspaceListing } from '../../artifacts/workspaceListing'
import type { ListedFile, WorkspaceListing } from '../../artifacts/workspaceListing'

interface ListingBefore {
  /** What the user said, by which the turn is known after a replay. */
  message: string
  files: ListedFile[]
}

const nameOf = (taskId: string) => `before:${taskId}`

/** The files from before a task's last turn. They outlive the page, as the agent does, until the next one. */
export const listingBefore = {
  forget: (taskId: string) => forgetRecord(nameOf(taskId)),
  keep: (taskId: string, message: string, { files }: WorkspaceListing) =>
    keepRecord(nameOf(taskId), { message, files }),
  read(taskId: string, message: string, isLocal: boolean): WorkspaceListing | undefined {
    const kept = readRecord<ListingBefore>(nameOf(taskId))
    return kept?.message === message && kept.files
      ? createWorkspaceListing(kept.files, isLocal)
      : undefined
  },
}
