import { randomUUID } from 'node:crypto'
import { cpSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import path from 'node:path'
import type { ServiceContext } from '../context'
import { createStore } from '../store'
import { copyChanged } from './copyChanged'

const KEPT_CHECKPOINTS = 10
/** Links stay what they are; followed, they would lead into the folder that was copied. */
const COPY = { recursive: true, verbatimSymlinks: true }

interface Checkpoint {
  id: string
  createdAt: number
  description: string
}

interface SandboxData {
  /** Runtime to where it works and what opens it. */
  runtimes: Record<string, { sandboxId: string; token: string }>
  /** Newest first. */
  checkpoints: Record<string, Checkpoint[]>
}

const isId = (id: string) => /^[\w-]{1,64}$/.test(id)

/** A folder for each sandbox, with the agent's workspace in it. */
export function createSandboxes({ dataDir }: ServiceContext) {
  const root = path.join(dataDir, 'sandboxes')
  const initial: SandboxData = { runtimes: {}, checkpoints: {} }
  const store = createStore(dataDir, 'sandboxes', initial)
  const folderOf = (id: string, ...parts: string[]) => path.join(root, id, ...parts)

  function open(wanted?: string): string {
    const id = wanted && isId(wanted) ? wanted : `sbx-${randomUUID().slice(0, 12)}`
    mkdirSync(folderOf(id, 'files', 'workspace'), { recursive: true })
    return id
  }

  return {
    open,
    exists: (id: unknown): id is string =>
      typeof id === 'string' && isId(id) && existsSync(folderOf(id)),
    /** What the sandbox sees as "/". */
    filesOf: (id: string) => folderOf(id, 'files'),
    workspaceOf: (id: string) => folderOf(id, 'files', 'workspace'),
    /** What its agent keeps for itself: skills and plug-ins. */
    homeOf: (id: string) => folderOf(id, 'files', 'root', '.spindrel'),
    skillsOf: (id: string) => folderOf(id, 'files', 'root', '.spindrel', 'skills'),
    sessionsOf: (id: string) => folderOf(id, 'sessions'),

    /** The one runtime of a sandbox, by which the program sees that two ways lead to one agent. */
    runtimeFor(sandboxId: string) {
      const running = Object.entries(store.get().runtimes).find(
        ([, runtime]) => runtime.sandboxId === sandboxId,
      )
      if (running) return { id: running[0], token: running[1].token }
      const [id, token] = [`rt-${randomUUID().slice(0, 12)}`, randomUUID()]
      store.change(({ runtimes }) => (runtimes[id] = { sandboxId, token }))
      return { id, token }
    },
    runtime: (id: string) => store.get().runtimes[id],
    isToken: (sandboxId: string, token: string | undefined) =>
      Object.values(store.get().runtimes).some(
        (runtime) => runtime.sandboxId === sandboxId && runtime.token === token,
      ),

    checkpoints: (id: string) => store.get().checkpoints[id] ?? [],
    /** Keeps the files as they are now. */
    async saveCheckpoint(id: string, description: string): Promise<void> {
      const own = { id: `cp-${randomUUID().slice(0, 12)}`, createdAt: Date.now(), description }
      const [last] = store.get().checkpoints[id] ?? []
      const folder = (checkpoint: string) => folderOf(id, 'checkpoints', checkpoint)
      await copyChanged(folderOf(id, 'files'), folder(own.id), last && folder(last.id))
      const dropped = store.change(({ checkpoints }) => {
        const all = [own, ...(checkpoints[id] ?? [])]
        checkpoints[id] = all.slice(0, KEPT_CHECKPOINTS)
        return all.slice(KEPT_CHECKPOINTS)
      })
      for (const old of dropped) await rm(folder(old.id), { recursive: true, force: true })
    },
    /** Without a checkpoint the sandbox begins anew, with neither files nor skills. */
    restore(id: string, checkpoint?: Checkpoint): void {
      rmSync(folderOf(id, 'files'), { recursive: true, force: true })
      if (checkpoint)
        cpSync(folderOf(id, 'checkpoints', checkpoint.id), folderOf(id, 'files'), COPY)
      open(id)
    },
  }
}

export type Sandboxes = ReturnType<typeof createSandboxes>
