import { pageStore } from '../../../classic/storage/pageStore'
import type { OrganizeRun } from './prepareOrganize'

const KEY = 'corvale:chat-canvas-run:'

/** The agent writes its plan also while the page is loaded anew, which then goes on from here. */
export const rememberRun = (taskId: string, run: OrganizeRun): void =>
  pageStore.write(KEY + taskId, JSON.stringify(run))

export const openRun = (taskId: string): OrganizeRun | null => pageStore.readJson(KEY + taskId)

export const forgetRun = (taskId: string): void => pageStore.remove(KEY + taskId)
