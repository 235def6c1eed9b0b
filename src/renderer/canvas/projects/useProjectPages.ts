import { ref, shallowRef } from 'vue'
import { listCanvasProjects } from '../../canvasData/canvasRequests'
import type { ProjectQuery } from '../../canvasData/canvasRequests'
import type { CanvasProject } from '../../canvasData/records'

export type ProjectOrder = NonNullable<ProjectQuery['sort_by']>
export const BY_TIME: ProjectOrder = 1
export const BY_NAME: ProjectOrder = 2

const PAGE_SIZE = 20

/** The user's canvases as far as they are loaded, in the backend's order. */
export function useProjectPages(report: (messageKey: string, error: unknown) => void) {
  const projects = shallowRef<CanvasProject[]>([])
  const keyword = ref('')
  const sort_type = ref<ProjectOrder>(BY_TIME)
  const loading = ref(false)
  const hasFailed = ref(false)
  const loading_more = ref(false)
  const hasMoreFailed = ref(false)
  const has_more = ref(true)
  /** What earlier requests still bring belongs to another list. */
  let list = 0
  /** Full pages in a row that held nothing new. */
  let stale = 0
  let running: Promise<void> | undefined

  const request = async (page: number) => {
    const query = { keyword: keyword.value, sort_by: sort_type.value }
    return (await listCanvasProjects({ ...query, page, page_size: PAGE_SIZE })).list ?? []
  }

  /** Whatever was asked for meanwhile is loaded after it. */
  async function loadFirst(): Promise<void> {
    let own
    do {
      own = list
      try {
        const page = await request(1)
        if (own !== list) continue
        projects.value = page
        has_more.value = page.length >= PAGE_SIZE
        hasFailed.value = false
      } catch (error) {
        if (own !== list) continue
        hasFailed.value = true
        report('canvas.toast.loadListFailed', error)
      }
    } while (own !== list)
  }

  /** What is shown stays in view while the same list is only brought up to date. */
  async function fetchProjects({ isUpdate = false } = {}): Promise<void> {
    list++
    stale = 0
    loading_more.value = hasMoreFailed.value = false
    if (!isUpdate) loading.value = true
    running ??= loadFirst().finally(() => {
      running = undefined
      loading.value = false
    })
    return running
  }

  async function loadMore(): Promise<void> {
    if (running || loading_more.value || !has_more.value) return
    const own = list
    loading_more.value = true
    hasMoreFailed.value = false
    try {
      // Pages shift as canvases come and go, so they are counted by what is shown.
      const page = await request(Math.floor(projects.value.length / PAGE_SIZE) + 1 + stale)
      if (own !== list) return
      const known = new Set(projects.value.map(({ id }) => String(id)))
      const added = page.filter(({ id }) => !known.has(String(id)))
      stale = added.length ? 0 : stale + 1
      has_more.value = page.length >= PAGE_SIZE
      projects.value = [...projects.value, ...added]
    } catch (error) {
      if (own !== list) return
      hasMoreFailed.value = true
      report('canvas.toast.loadMoreFailed', error)
    } finally {
      if (own === list) loading_more.value = false
    }
  }

  return {
    projects,
    keyword,
    sort_type,
    loading,
    hasFailed,
    loading_more,
    hasMoreFailed,
    has_more,
    fetchProjects,
    loadMore,
  }
}
