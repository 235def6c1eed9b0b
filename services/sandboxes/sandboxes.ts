import { randomUUID } from 'node:crypto'
import { cpSync, existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs'
import path from 'node:path'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

const KEPT_CHECKPOINTS = 10

interface Checkpoint {
  id: string
  createdAt: number
  description: string
}

interface SandboxData {
  /** Runtime to where it works and what opens it. */
  runtimes: Record<string, { sandboxId: string; token: string }>
  checkpoints: Record<string, Checkpoint[]>
  skills: Record<string, Array<{ skill_slug: string; skill_name?: string }>>
}

const isId = (id: string) => /^[\w-]{1,64}$/.test(id)

/** A folder for each sandbox, with the agent's workspace in it. */
export function createSandboxes({ dataDir }: ServiceContext) {
  const root = path.join(dataDir, 'sandboxes')
  const store = createStore<SandboxData>(dataDir, 'sandboxes', {
    runtimes: {},
    checkpoints: {},
    skills: {},
  })
  const folderOf = (id: string, ...parts: string[]) => path.join(root, id, ...parts)

  function open(wanted?: string): string {
    const id = wanted && isId(wanted) ? wanted : `sbx-${randomUUID().slice(0, 12)}`
    mkdirSync(folderOf(id, 'files', 'workspace'), { recursive: true })
    return id
  }

  return {
    open,
    exists: (id: string) => isId(id) && existsSync(folderOf(id)),
    /** What the sandbox sees as "/". */
    filesOf: (id: string) => folderOf(id, 'files'),
    workspaceOf: (id: string) => folderOf(id, 'files', 'workspace'),
    sessionsOf: (id: string) => folderOf(id, 'sessions'),

    startRuntime(sandboxId: string) {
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
    /** Keeps the workspace as it is now. */
    saveCheckpoint(id: string, description: string): void {
      const checkpoint = {
        id: `cp-${randomUUID().slice(0, 12)}`,
        createdAt: Date.now(),
        description,
      }
      cpSync(folderOf(id, 'files'), folderOf(id, 'checkpoints', checkpoint.id), { recursive: true })
      const dropped = store.change(({ checkpoints }) => {
        const all = [checkpoint, ...(checkpoints[id] ?? [])]
        checkpoints[id] = all.slice(0, KEPT_CHECKPOINTS)
        return all.slice(KEPT_CHECKPOINTS)
      })
      for (const old of dropped)
        rmSync(folderOf(id, 'checkpoints', old.id), { recursive: true, force: true })
    },
    /** False when there is no such checkpoint; the workspace is then empty. */
    restore(id: string, checkpointId?: string): Checkpoint | undefined {
      const found = store.get().checkpoints[id]?.find((one) => one.id === checkpointId)
      rmSync(folderOf(id, 'files'), { recursive: true, force: true })
      if (found)
        cpSync(folderOf(id, 'checkpoints', found.id), folderOf(id, 'files'), { recursive: true })
      open(id)
      return found
    },

    skills: (id: string) => store.get().skills[id] ?? [],
    addSkills(id: string, added: Array<{ skill_slug: string; skill_name?: string }>) {
      return store.change(({ skills }) => {
        const known = (skills[id] ?? []).filter(
          (skill) => !added.some((one) => one.skill_slug === skill.skill_slug),
        )
        return (skills[id] = [...known, ...added])
      })
    },
    count: () => (existsSync(root) ? readdirSync(root).length : 0),
  }
}

export type Sandboxes = ReturnType<typeof createSandboxes>
