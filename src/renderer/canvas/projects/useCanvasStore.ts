/*
 * Keeps the list of a user's canvases and changes it through backend requests. The list, its
 * search and its order come from useProjectPages, and the actions here replace that same array.
 * Renaming shows the new title before the backend answers, while creating and deleting touch the
 * list after it. Copying and deleting share busyIds, so for one canvas they exclude each other.
 */
import { defineStore } from 'pinia'
import { shallowReactive } from 'vue'
import { useUserStore } from '../../account/useUserStore'
import { isCanvasNotFoundError } from '../../canvasData/canvasRequest'
import type { CanvasRequestError } from '../../canvasData/canvasRequest'
import {
  copyCanvasProject,
  createCanvasProject,
  deleteCanvasProject,
  updateCanvasProject,
} from '../../canvasData/canvasRequests'
import { forgetOutbox, outboxOf } from '../../canvasData/persist/outboxes'
import type { CanvasProject, WireId } from '../../canvasData/records'
import { canvasSessionKey } from '../../canvasChat/session/useSandboxSession'
import { forgetConversation } from '../../conversation/sessions/forgetConversation'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import { forgetCanvasEditor } from '../editorMemory'
import { BY_TIME, useProjectPages } from './useProjectPages'

function reportFailure(messageKey: string, error: unknown): void {
  const msg = (error as Error).message || t('canvas.toast.retryLater')
  showToast(t(messageKey, { msg }), 'error')
}

/** The user's canvases. Each action tells of its own failure, and rejects for none. */
export const useCanvasStore = defineStore('canvas', () => {
  const pages = useProjectPages(reportFailure)
  const { projects, keyword, sort_type, fetchProjects } = pages
  const user = useUserStore()
  // The token the list was last opened with; openList compares it to notice a change of account.
  let owner = ''
  const busyIds = shallowReactive(new Set<string>())

  /** Whoever asks twice for a copy or a deletion gets one. */
  async function once(id: WireId, work: () => Promise<void>): Promise<void> {
    // Ids are compared as strings, so 7 and "7" block each other. The second caller returns at
    // once and doesn't wait for the first.
    if (busyIds.has(String(id))) return
    busyIds.add(String(id))
    await work().finally(() => busyIds.delete(String(id)))
  }

  const find = (id: WireId) => projects.value.find((project) => project.id === id)
  const retitle = (id: WireId, title: string) =>
    (projects.value = projects.value.map((one) => (one.id === id ? { ...one, title } : one)))

  /** For whoever comes to the list. What another account had loaded is gone. */
  function openList(): Promise<void> {
    // Has to come before the request, because fetchProjects leaves the former list in view until
    // the new page arrives.
    if (owner !== user.token) projects.value = []
    owner = user.token
    keyword.value = ''
    sort_type.value = BY_TIME
    return fetchProjects()
  }

  /** What the backend hasn't refused itself may have been done: only its answer got lost. */
  async function reportDoubt(messageKey: string, error: unknown): Promise<void> {
    reportFailure(messageKey, error)
    if ((error as CanvasRequestError).code === undefined) await fetchProjects({ isUpdate: true })
  }

  async function createProject(title = t('canvas.list.defaultTitle')) {
    try {
      const created = await createCanvasProject(title)
      projects.value = [created, ...projects.value]
      return created
    } catch (error) {
      await reportDoubt('canvas.toast.createFailed', error)
      return undefined
    }
  }

  async function renameProject(id: WireId, title: string): Promise<void> {
    const former = find(id)?.title
    // A canvas that isn't in the loaded list can't be renamed here. An empty former title is no
    // obstacle, since the test is for undefined.
    if (former === undefined) return
    retitle(id, title)
    try {
      // The request is handed over as a function, so it goes out when the outbox calls it and not
      // before.
      await outboxOf(Number(id)).rename(() => updateCanvasProject(id, title))
      // fetchProjects reports its own failure instead of rejecting, so a failed refresh doesn't
      // lead to the former title being put back.
      await fetchProjects({ isUpdate: true })
    } catch (error) {
      // Goes before reportDoubt, whose refresh may then bring the title that the backend really
      // holds.
      retitle(id, former)
      await reportDoubt('canvas.toast.renameFailed', error)
    }
  }

  const copyProject = (id: WireId) =>
    once(id, async () => {
      const source = find(id)
      if (!source) return
      try {
        // The copy request carries an id and a title but no contents, hence the wait for the
        // outbox first.
        await outboxOf(Number(id)).whenStored()
        await copyCanvasProject(id, t('canvas.list.copySuffix', { title: source.title }))
        await fetchProjects({ isUpdate: true })
        showToast(t('canvas.toast.copied'), 'success')
      } catch (error) {
        await reportDoubt('canvas.toast.copyFailed', error)
      }
    })

  /** The conversation beside the canvas had a folder of its own on this machine. */
  const removeFolder = (id: WireId) =>
    window.api.sandbox
      .removeCanvasLocalWorkspace({ canvasId: Number(id) })
      .catch((error: unknown) =>
        console.warn('[CanvasStore] 清理画布本地目录失败（不影响删除结果）:', error),
      )

  const deleteProject = (id: WireId) =>
    once(id, async () => {
      try {
        await deleteCanvasProject(id).catch((error: unknown) => {
          // It was deleted elsewhere, and only the list still has it.
          if (!isCanvasNotFoundError(error)) throw error
        })
        // Reached once the backend has deleted the canvas or doesn't know it. After another error
        // the outbox, the editor's memory and the conversation stay as they were.
        forgetOutbox(Number(id))
        forgetCanvasEditor(Number(id))
        projects.value = projects.value.filter((project: CanvasProject) => project.id !== id)
        forgetConversation(canvasSessionKey(Number(id)))
        // Not waited for: the canvas is gone already, and a folder that can't be removed leaves
        // just a warning in the console.
        void removeFolder(id)
        showToast(t('canvas.toast.deleted'), 'success')
      } catch (error) {
        reportFailure('canvas.toast.deleteFailed', error)
      }
    })

  return {
    ...pages,
    openList,
    /** While a canvas is copied or deleted. */
    isBusy: (id: WireId) => busyIds.has(String(id)),
    createProject,
    renameProject,
    copyProject,
    deleteProject,
  }
})
