/*
 * Keeps an index of projects with the last id given out, and each board in a store of its own that
 * is opened on first use and then kept in `boards`. Callers find a project by its user first and
 * use its id for `read` and `change`, which check no owner.
 */
import { rmSync } from 'node:fs'
import path from 'node:path'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

type Fields = Record<string, unknown>

export type StoredNode = Fields & { id: number }
export type StoredEdge = Fields & { id: number; source_node_id: number; target_node_id: number }

/** One board, in a file of its own. */
export interface StoredCanvas {
  thumbnail_url: string
  scaffold_type: string
  scaffold_layout: string
  nodes: StoredNode[]
  edges: StoredEdge[]
}

export interface Project {
  id: number
  userId: string
  title: string
  updatedAt: number
}

const EMPTY: StoredCanvas = {
  thumbnail_url: '',
  scaffold_type: '',
  scaffold_layout: '',
  nodes: [],
  edges: [],
}

/** The canvases of all users. Ids are never used twice, and stay below 2^53. */
export function createCanvasStore({ dataDir }: ServiceContext) {
  const folder = path.join(dataDir, 'canvases')
  const index = createStore<{ lastId: number; projects: Project[] }>(dataDir, 'canvases', {
    lastId: 1000,
    projects: [],
  })
  const boards = new Map<number, ReturnType<typeof createStore<StoredCanvas>>>()

  // With `lastId` 1000 and `count` 3, `lastId` becomes 1003 and 1001 is returned, the first of the
  // three. Canvases, cards and lines share this one counter.
  const nextId = (count = 1) => index.change((data) => (data.lastId += count)) - count + 1

  function boardOf(id: number) {
    const board = boards.get(id) ?? createStore<StoredCanvas>(folder, String(id), EMPTY)
    boards.set(id, board)
    return board
  }

  return {
    nextId,
    projectsOf: (userId: string) => index.get().projects.filter((one) => one.userId === userId),
    find: (userId: string, id: unknown) =>
      index.get().projects.find((one) => one.userId === userId && one.id === Number(id)),
    create(userId: string, title: string): Project {
      const project = { id: nextId(), userId, title, updatedAt: Date.now() }
      index.change(({ projects }) => projects.push(project))
      return project
    },
    touch(project: Project, changes: Partial<Project> = {}): void {
      // `project` must be the object from `find` or `create`: it is changed in place, and a copy
      // would leave the index as it was.
      index.change(() => Object.assign(project, { updatedAt: Date.now() }, changes))
    },
    remove(project: Project): void {
      // Compares by identity, so here too a copy would remove nothing from the index.
      index.change((data) => (data.projects = data.projects.filter((one) => one !== project)))
      boards.delete(project.id)
      // `force` keeps a board whose file does not exist from raising an error.
      rmSync(path.join(folder, `${project.id}.json`), { force: true })
    },
    read: (id: number): StoredCanvas => boardOf(id).get(),
    change: <R>(id: number, change: (canvas: StoredCanvas) => R): R => boardOf(id).change(change),
  }
}

export type CanvasStore = ReturnType<typeof createCanvasStore>
