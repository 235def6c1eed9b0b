import { t } from '../i18n'
import type { Reply } from '../backend/sendToBackend'
import { canvasRequest } from './canvasRequest'
import type {
  CanvasDetail,
  CanvasEdge,
  CanvasNode,
  CanvasProject,
  CanvasRuntimeBinding,
  CanvasUpdate,
  CritiqueSaveRequest,
  NewCanvasEdge,
  NewCanvasNode,
  NodeUpdates,
  QuestionSaveRequest,
  WireId,
} from './records'

const FAMILY = '/zobrin/canvas/v1'

/** A network's own page, such as one that asks for a sign-in, is no answer. */
function read<T>(reply: Reply): T {
  if (reply?.code !== 0) throw new Error(t('canvas.errors.retry'))
  // The backend's word for what its replies hold.
  return reply as unknown as T
}

const get = async <T>(path: string, params: Record<string, string | number | undefined>) =>
  read<T>(await canvasRequest.get({ url: `${FAMILY}/${path}`, params }))
const post = async <T = unknown>(path: string, data: object) =>
  read<T>(await canvasRequest.post({ url: `${FAMILY}/${path}`, data }))

export interface ProjectQuery {
  page?: number
  page_size?: number
  keyword?: string
  /** 1 by time, 2 by name. */
  sort_by?: 1 | 2
}

export const listCanvasProjects = ({ keyword, ...query }: ProjectQuery = {}) =>
  get<{ list: CanvasProject[]; total: number }>('project/list', {
    page: 1,
    page_size: 20,
    ...query,
    ...(keyword && { keyword }),
  })

export const createCanvasProject = async (title = t('canvas.list.defaultTitle')) =>
  (await post<{ canvas: CanvasProject }>('project/create', { title })).canvas

export const updateCanvasProject = (id: WireId, title: string) =>
  post('project/update', { id, title })

export const deleteCanvasProject = (id: WireId) => post('project/delete', { id })

export const copyCanvasProject = async (source_canvas_id: WireId, title: string) =>
  (await post<{ canvas: CanvasProject }>('project/copy', { source_canvas_id, title })).canvas

/** Some backends leave out lists that are empty. */
export async function getCanvasDetail(canvas_id: number): Promise<CanvasDetail> {
  const canvas = await get<CanvasDetail>('canvas/get', { canvas_id })
  return { ...canvas, nodes: canvas.nodes ?? [], edges: canvas.edges ?? [] }
}

/** Passes over cards that are gone. */
export const updateCanvas = (update: CanvasUpdate) => post('canvas/update', update)

export const createNode = (canvas_id: number, node: NewCanvasNode) =>
  post<{ node: CanvasNode }>('node/create', { canvas_id, ...node })

/** Answers the nodes in the order sent. */
export const batchCreateNodes = (canvas_id: number, nodes: NewCanvasNode[]) =>
  post<{ nodes: CanvasNode[] }>('node/batch_create', { canvas_id, nodes })

export const updateNode = (canvas_id: number, node_id: number, updates: NodeUpdates) =>
  post('node/update', { canvas_id, node_id, updates })

export const deleteNode = (canvas_id: number, node_id: number) =>
  post('node/delete', { canvas_id, node_id })

export const batchDeleteNodes = (canvas_id: number, ids: number[]) =>
  post('node/batch_delete', { canvas_id, ids })

export const createEdge = (canvas_id: number, edge: NewCanvasEdge) =>
  post<{ edge: CanvasEdge }>('edge/create', { canvas_id, ...edge })

export const batchCreateEdges = (canvas_id: number, edges: NewCanvasEdge[]) =>
  post('edge/batch_create', { canvas_id, edges })

export const deleteEdge = (canvas_id: number, edge_id: number) =>
  post('edge/delete', { canvas_id, edge_id })

export const bindRuntime = (canvas_id: number, binding: CanvasRuntimeBinding) =>
  post('runtime/bind', { canvas_id, ...binding })

export const getCanvasRuntime = (canvas_id: number) =>
  get<CanvasRuntimeBinding>('runtime', { canvas_id })

export const saveCritique = (canvas_id: number, card: CritiqueSaveRequest) =>
  post<{ node: CanvasNode }>('critique/save', { canvas_id, ...card })

export const saveQuestion = (canvas_id: number, card: QuestionSaveRequest) =>
  post<{ node: CanvasNode }>('question/save', { canvas_id, ...card })
